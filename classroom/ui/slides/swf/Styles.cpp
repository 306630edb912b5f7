#include "classroom/ui/slides/swf/Styles.h"

#include <QColorSpace>
#include <QColorTransform>

namespace swf {
namespace {

constexpr double gradientRadius = 16384;
constexpr int blendsLight = 0x10;

enum FillType { Solid = 0x00, Linear = 0x10, Radial = 0x12, Focal = 0x13, FirstBitmap = 0x40, LastBitmap = 0x43 };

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

// Reads styles. A morph shape gives each value twice, for its start and for its end, and is shown somewhere between.
class StyleReader
{
public:
    StyleReader(BitReader &in, int version, std::optional<double> ratio) : in(in), version(version), ratio(ratio) {}

    Shape::Layer read()
    {
        Shape::Layer layer;
        for (int count = readCount(); count > 0; --count)
            layer.areas.push_back({readFill()});
        for (int count = readCount(); count > 0; --count)
            layer.strokes.push_back(readLine());
        return layer;
    }

private:
    double between(double start, double end) const { return start + (end - start) * *ratio; }
    QColor between(const QColor &start, const QColor &end) const
    {
        return QColor::fromRgbF(between(start.redF(), end.redF()), between(start.greenF(), end.greenF()),
                                between(start.blueF(), end.blueF()), between(start.alphaF(), end.alphaF()));
    }
    QTransform between(const QTransform &start, const QTransform &end) const
    {
        return {between(start.m11(), end.m11()), between(start.m12(), end.m12()), between(start.m21(), end.m21()),
                between(start.m22(), end.m22()), between(start.dx(), end.dx()),   between(start.dy(), end.dy())};
    }

    auto value(const auto &readOne) const
    {
        const auto start = readOne();
        return ratio ? between(start, readOne()) : start;
    }
    QColor colour(bool withAlpha) const
    {
        return value([&] { return QColor::fromRgba(in.colour(withAlpha)); });
    }
    QTransform matrix() const
    {
        return value([&] { return in.matrix(); });
    }

    int readCount()
    {
        const int count = in.u8();
        return count == 0xff && version >= 2 ? in.u16() : count;
    }

    QGradientStops readStops(int count)
    {
        QGradientStops stops;
        for (double last = -1; count > 0; --count) {
            double place = in.u8();
            QColor shade = QColor::fromRgba(in.colour(version >= 3));
            if (ratio) {
                place = between(place, in.u8());
                shade = between(shade, QColor::fromRgba(in.colour(true)));
            }
            // Two colours in one place make a sharp edge, but Qt would keep only one of them.
            last = std::max(place / 255.002, last + 1e-7);
            stops.append({last, shade});
        }
        return stops;
    }

    QBrush readGradient(int type)
    {
        const QTransform place = matrix();
        const int flags = in.u8();
        const QGradientStops stops = readStops(flags & 15);
        const double focus = type == Focal ? std::clamp(value([&] { return in.s16() / 256.; }), -0.98, 0.98) : 0;
        if (stops.isEmpty())
            return {};
        if (!place.isInvertible())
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
        brush.setTransform(place);
        return brush;
    }

    Fill readFill()
    {
        const int type = in.u8();
        if (type == Solid)
            return QBrush(colour(version >= 3));
        if (type == Linear || type == Radial || type == Focal)
            return readGradient(type);
        if (type < FirstBitmap || type > LastBitmap)
            throw Damaged("a fill is of no known kind");
        return BitmapFill{.character = in.u16(), .matrix = matrix(), .repeats = !(type & 1), .smooth = !(type & 2)};
    }

    Stroke readLine()
    {
        const double width = value([&] { return double(in.u16()); });
        QPen pen(Qt::black, std::min(width, widestPen), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
        if (version < 4)
            return {QBrush(colour(version >= 3)), pen};

        constexpr std::array caps{Qt::RoundCap, Qt::FlatCap, Qt::SquareCap, Qt::RoundCap};
        constexpr std::array joins{Qt::RoundJoin, Qt::BevelJoin, Qt::SvgMiterJoin, Qt::RoundJoin};
        pen.setCapStyle(caps[in.bits(2)]);
        pen.setJoinStyle(joins[in.bits(2)]);
        const bool hasFill = in.flag(), keepsWidth = in.bits(2) == 3;
        in.u8(); // hinting and the other end's cap
        if (pen.joinStyle() == Qt::SvgMiterJoin)
            pen.setMiterLimit(in.u16() / 256.);
        return {hasFill ? readFill() : QBrush(colour(true)), pen, keepsWidth};
    }

    BitReader &in;
    const int version;
    const std::optional<double> ratio;
};

}

Shape::Layer readStyles(BitReader &in, int version, std::optional<double> ratio)
{
    return StyleReader(in, version, ratio).read();
}

}
