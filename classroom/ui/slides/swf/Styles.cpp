#include "classroom/ui/slides/swf/Styles.h"

#include <QColorSpace>
#include <QColorTransform>

namespace swf {
namespace {

constexpr double gradientRadius = 16384;
constexpr int blendsLight = 0x10;

enum FillType { Solid = 0x00, Linear = 0x10, Radial = 0x12, Focal = 0x13, FirstBitmap = 0x40, LastBitmap = 0x43 };

QGradientStops readStops(BitReader &in, int count, int version)
{
    QGradientStops stops;
    for (double last = -1; count > 0; --count) {
        // Two colours in one place make a sharp edge, but Qt would keep only one of them.
        last = std::max(in.u8() / 255.002, last + 1e-7);
        stops.append({last, QColor::fromRgba(in.colour(version >= 3))});
    }
    return stops;
}

// Qt blends the numbers of two colours, not their light. Enough stops between them come to the same.
QGradientStops blendedAsLight(const QGradientStops &stops)
{
    constexpr int between = 16;
    static const QColorTransform toLight =
                                     QColorSpace(QColorSpace::SRgb).transformationToColorSpace(QColorSpace::SRgbLinear),
                                 fromLight =
                                     QColorSpace(QColorSpace::SRgbLinear).transformationToColorSpace(QColorSpace::SRgb);
    QGradientStops fine{stops.first()};
    for (qsizetype i = 1; i < stops.size(); ++i) {
        const QColor from = toLight.map(stops[i - 1].second), to = toLight.map(stops[i].second);
        for (int step = 1; step <= between; ++step) {
            const auto mix = [&](auto one, auto other) { return one + (other - one) * step / between; };
            const QColor light = QColor::fromRgbF(mix(from.redF(), to.redF()), mix(from.greenF(), to.greenF()),
                                                  mix(from.blueF(), to.blueF()), mix(from.alphaF(), to.alphaF()));
            fine.append({mix(stops[i - 1].first, stops[i].first), fromLight.map(light)});
        }
    }
    return fine;
}

QBrush readGradient(BitReader &in, int type, int version)
{
    const QTransform matrix = in.matrix();
    const int flags = in.u8();
    const QGradientStops stops = readStops(in, flags & 15, version);
    const double focus = type == Focal ? std::clamp(in.s16() / 256., -0.98, 0.98) : 0;
    if (stops.isEmpty())
        return {};
    if (!matrix.isInvertible())
        return stops.last().second;

    QGradient gradient = QLinearGradient(-gradientRadius, 0, gradientRadius, 0);
    if (type != Linear)
        gradient = QRadialGradient({0, 0}, gradientRadius, {focus * gradientRadius, 0});
    constexpr std::array spreads{QGradient::PadSpread, QGradient::ReflectSpread, QGradient::RepeatSpread,
                                 QGradient::PadSpread};
    gradient.setSpread(spreads[flags >> 6]);
    gradient.setInterpolationMode(QGradient::ComponentInterpolation);
    gradient.setStops(flags & blendsLight ? blendedAsLight(stops) : stops);
    QBrush brush(gradient);
    brush.setTransform(matrix);
    return brush;
}

Fill readFill(BitReader &in, int version)
{
    const int type = in.u8();
    if (type == Solid)
        return QBrush(QColor::fromRgba(in.colour(version >= 3)));
    if (type == Linear || type == Radial || type == Focal)
        return readGradient(in, type, version);
    if (type < FirstBitmap || type > LastBitmap)
        throw Unfit("a fill is of no known kind");
    return BitmapFill{.character = in.u16(), .matrix = in.matrix(), .repeats = !(type & 1), .smooth = !(type & 2)};
}

Stroke readLine(BitReader &in, int version)
{
    QPen pen(Qt::black, std::min<double>(in.u16(), widestPen), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    if (version < 4)
        return {QBrush(QColor::fromRgba(in.colour(version >= 3))), pen};

    constexpr std::array caps{Qt::RoundCap, Qt::FlatCap, Qt::SquareCap, Qt::RoundCap};
    constexpr std::array joins{Qt::RoundJoin, Qt::BevelJoin, Qt::SvgMiterJoin, Qt::RoundJoin};
    pen.setCapStyle(caps[in.bits(2)]);
    pen.setJoinStyle(joins[in.bits(2)]);
    const bool hasFill = in.flag();
    in.u8(); // scaling, hinting and the other end's cap
    if (pen.joinStyle() == Qt::SvgMiterJoin)
        pen.setMiterLimit(in.u16() / 256.);
    return {hasFill ? readFill(in, version) : QBrush(QColor::fromRgba(in.colour(true))), pen};
}

int readCount(BitReader &in, int version)
{
    const int count = in.u8();
    return count == 0xff && version >= 2 ? in.u16() : count;
}

}

Shape::Layer readStyles(BitReader &in, int version)
{
    Shape::Layer layer;
    for (int count = readCount(in, version); count > 0; --count)
        layer.areas.push_back({readFill(in, version)});
    for (int count = readCount(in, version); count > 0; --count)
        layer.strokes.push_back(readLine(in, version));
    return layer;
}

}
