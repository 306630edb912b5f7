/*
 * Reads the filters of an instance and works them into pictures of 32-bit pixels. readFilters
 * turns the record into a list, and reachOf tells how much margin the picture needs, which must be
 * there before filtered() runs, because no filter enlarges the picture. filtered() applies the
 * list in order, each filter to the result of the one before. blend() stands apart and lays a
 * finished picture on what is painted.
 */
#include "classroom/ui/slides/swf/Filters.h"

#include <QPainter>

#include <bit>
#include <cmath>

namespace swf {
namespace {

// Signed 16.16 fixed point: 0x00018000 gives 1.5, and the cast makes 0xFFFF0000 -1.
double fixed(BitReader &in) { return std::int32_t(in.u32()) / 65536.; }

// The top bits are switches, of which 0x20 says that the object shows, hence the negation; the low
// five hold up to 31 passes.
void readQuality(Filter &filter, int flags)
{
    filter.inner = flags & 0x80;
    filter.knockout = flags & 0x40;
    filter.hidesObject = !(flags & 0x20);
    filter.passes = flags & 0x1f;
}

QSizeF readBlur(BitReader &in)
{
    constexpr double widest = 255;
    const double across = fixed(in), down = fixed(in);
    return QSizeF(across, down).boundedTo({widest, widest}).expandedTo({0, 0});
}

Filter readGlow(BitReader &in, bool isShadow)
{
    Filter filter{isShadow ? Filter::Shadow : Filter::Glow};
    filter.colour = in.colour(true);
    filter.blur = readBlur(in);
    if (isShadow) {
        // Only a shadow has these two, between blur and strength. The angle is in radians, and as
        // y grows downwards, a quarter turn throws the shadow down.
        const double angle = fixed(in), distance = std::clamp(fixed(in), -1000., 1000.);
        filter.offset = {std::cos(angle) * distance, std::sin(angle) * distance};
    }
    filter.strength = in.u16() / 256.;
    readQuality(filter, in.u8());
    return filter;
}

// Each pixel becomes the mean of its row for that many pixels around it, of which the outermost count in part.
void blurRows(QImage &image, double width)
{
    // A width of 4 gives a reach of 1.5 and 1 whole pixel to each side: the inner 3 pixels count
    // in full and the 2 outermost by half, 4 in all. A width below 1 would make the reach
    // negative, which blur() keeps out.
    const double reach = (width - 1) / 2;
    const int whole = int(reach), length = image.width();
    // Differences of these sums give any window at the same cost, however wide, and let the row be
    // overwritten while its means are taken.
    std::vector<std::array<int, 4>> sums(length + 1); // of all pixels before
    for (int y = 0; y < image.height(); ++y) {
        uchar *row = image.scanLine(y);
        for (int i = 0; i < length * 4; ++i)
            sums[i / 4 + 1][i % 4] = sums[i / 4][i % 4] + row[i];
        for (int x = 0; x < length; ++x) {
            // Beyond the edges there is nothing to add, yet the divisor stays the full width, so
            // what lies outside counts as transparent.
            const auto before = [&](int place) -> const auto & { return sums[std::clamp(place, 0, length)]; };
            const auto &start = before(x - whole), &wideStart = before(x - whole - 1);
            const auto &end = before(x + whole + 1), &wideEnd = before(x + whole + 2);
            for (int channel = 0; channel < 4; ++channel) {
                const int inner = end[channel] - start[channel], outer = wideEnd[channel] - wideStart[channel];
                row[x * 4 + channel] = uchar((inner + (outer - inner) * (reach - whole)) / width + 0.5);
            }
        }
    }
}

void blur(QImage &image, const Filter &filter, double scale)
{
    const double across = filter.blur.width() * scale, down = filter.blur.height() * scale;
    for (int pass = 0; across > 1 && pass < filter.passes; ++pass)
        blurRows(image, across);
    if (down <= 1)
        return;
    // Swaps x and y, so that columns are blurred as rows; a second time it swaps them back.
    const QTransform turn(0, 1, 1, 0, 0, 0);
    image = image.transformed(turn);
    for (int pass = 0; pass < filter.passes; ++pass)
        blurRows(image, down);
    image = image.transformed(turn);
}

void mapPixels(QImage &image, const auto &map)
{
    // Rows of 32-bit pixels have no padding, so the picture is one run of pixels. bits() detaches
    // it first, so that copies sharing the data stay as they are.
    auto *pixels = reinterpret_cast<QRgb *>(image.bits());
    std::transform(pixels, pixels + image.width() * image.height(), pixels, map);
}

QImage withGlow(const QImage &picture, const Filter &filter, double scale)
{
    QImage glow(picture.size(), QImage::Format_ARGB32_Premultiplied);
    glow.fill(Qt::transparent);
    QPainter(&glow).drawImage(filter.offset * scale, picture);
    // An inner glow comes in from the edges, so what is blurred is the surroundings of the object,
    // its alpha inverted.
    if (filter.inner)
        mapPixels(glow, [](QRgb pixel) { return qRgba(0, 0, 0, 255 - qAlpha(pixel)); });
    blur(glow, filter, scale);
    mapPixels(glow, [&](QRgb pixel) {
        // Only the alpha of the blurred copy counts. An alpha of 200 at strength 2 is capped at
        // 255, and a colour with alpha 128 makes that 128.
        const int alpha = int(std::min(qAlpha(pixel) * filter.strength, 255.) * qAlpha(filter.colour) / 255);
        return qPremultiply((filter.colour & RGB_MASK) | unsigned(alpha) << 24);
    });

    QPainter painter(&glow);
    // An inner glow is kept only within the object, a knocked-out outer one only outside it.
    if (filter.inner || filter.knockout) {
        painter.setCompositionMode(filter.inner ? QPainter::CompositionMode_DestinationIn
                                                : QPainter::CompositionMode_DestinationOut);
        painter.drawImage(0, 0, picture);
    }
    if (!filter.knockout && !filter.hidesObject) {
        painter.setCompositionMode(filter.inner ? QPainter::CompositionMode_DestinationOver
                                                : QPainter::CompositionMode_SourceOver);
        painter.drawImage(0, 0, picture);
    }
    return glow;
}

QImage recoloured(QImage picture, const std::array<float, 20> &matrix)
{
    picture.convertTo(QImage::Format_ARGB32);
    mapPixels(picture, [&](QRgb pixel) {
        const auto channel = [&](int row) {
            const float *m = &matrix[row * 5];
            const float value =
                m[0] * qRed(pixel) + m[1] * qGreen(pixel) + m[2] * qBlue(pixel) + m[3] * qAlpha(pixel) + m[4];
            // fmax and fmin turn a NaN from the record into 0, where a cast of it to int would be
            // undefined.
            return int(std::fmin(std::fmax(value, 0), 255));
        };
        // Transparent pixels stay, or a constant added to alpha would make the margin visible.
        return qAlpha(pixel) ? qRgba(channel(0), channel(1), channel(2), channel(3)) : pixel;
    });
    return std::move(picture).convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

}

std::vector<Filter> readFilters(BitReader &in)
{
    // In the order of the record's numbers, from 0. Filters passed over still have their bytes
    // taken, because the next begins right behind: a convolution of 3 by 3 takes 9 * 4 + 13 = 49
    // after its two sizes.
    enum Kind { Shadow, Blur, Glow, Bevel, GradientGlow, Convolution, ColourMatrix, GradientBevel };
    std::vector<Filter> filters;
    for (int count = in.u8(); count > 0; --count) {
        switch (in.u8()) {
        case Shadow: filters.push_back(readGlow(in, true)); break;
        case Glow: filters.push_back(readGlow(in, false)); break;
        case Blur: filters.push_back({.kind = Filter::Blur, .blur = readBlur(in), .passes = in.u8() >> 3}); break;
        case ColourMatrix:
            filters.push_back({Filter::Colours});
            for (float &value : filters.back().matrix)
                value = std::bit_cast<float>(in.u32());
            break;
        case Bevel: in.bytes(27); break;
        case GradientGlow:
        case GradientBevel: in.bytes(in.u8() * 5 + 19); break;
        case Convolution: in.bytes(in.u8() * in.u8() * 4 + 13); break;
        default: throw Damaged("a filter is of no known kind");
        }
    }
    return filters;
}

// Each pass spreads by half the blur's width, and the filters add up. A blur of 4 by 6 in 3
// passes, moved by 3 and 4, reaches 9 + 7 = 16.
double reachOf(const std::vector<Filter> &filters)
{
    double reach = 0;
    for (const Filter &filter : filters)
        reach +=
            std::max(filter.blur.width(), filter.blur.height()) * filter.passes / 2 + filter.offset.manhattanLength();
    return reach;
}

void blend(QPainter &painter, QPoint place, const QImage &picture, int way)
{
    enum Way { Subtract = 9, Invert = 10 };
    using enum QPainter::CompositionMode;
    static const std::map<int, QPainter::CompositionMode> modes{
        {3, CompositionMode_Multiply}, {4, CompositionMode_Screen},     {5, CompositionMode_Lighten},
        {6, CompositionMode_Darken},   {7, CompositionMode_Difference}, {8, CompositionMode_Plus},
        {13, CompositionMode_Overlay}, {14, CompositionMode_HardLight}};
    const auto lay = [&](const QImage &image, QPainter::CompositionMode mode) {
        painter.setCompositionMode(mode);
        painter.drawImage(place, image);
    };
    const auto white = [&](QPainter::CompositionMode mode) {
        QImage image = picture;
        QPainter whitener(&image);
        whitener.setCompositionMode(mode);
        whitener.fillRect(image.rect(), Qt::white);
        whitener.end();
        return image;
    };
    // Difference with white gives 255 - x. Taking 60 from 200 goes by way of 55 and 115 to 140;
    // from 50, the sum stops at 255 and gives 0. Where the picture is transparent, the two
    // inversions cancel out.
    if (way == Subtract) { // added to the inverse, and that inverted again
        lay(white(CompositionMode_Source), CompositionMode_Difference);
        lay(picture, CompositionMode_Plus);
        lay(white(CompositionMode_Source), CompositionMode_Difference);
    } else if (way == Invert) {
        // White in the picture's own shape, so that only what lies under it is inverted.
        lay(white(CompositionMode_SourceIn), CompositionMode_Difference);
    } else {
        const auto mode = modes.find(way);
        lay(picture, mode == modes.end() ? CompositionMode_SourceOver : mode->second);
    }
    painter.setCompositionMode(CompositionMode_SourceOver);
}

QImage filtered(QImage picture, const std::vector<Filter> &filters, double scale)
{
    for (const Filter &filter : filters) {
        switch (filter.kind) {
        case Filter::Blur: blur(picture, filter, scale); break;
        case Filter::Colours: picture = recoloured(std::move(picture), filter.matrix); break;
        default: picture = withGlow(picture, filter, scale);
        }
    }
    return picture;
}

}
