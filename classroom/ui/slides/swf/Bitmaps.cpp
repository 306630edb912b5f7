/*
 * Turns the bitmap records of one movie into images of 32 bits a pixel. The size is learned first
 * and passed to admit(), which adds it to the movie's total before the pixels are decoded or
 * unpacked. JPEG data goes through joinedJpeg(), while alphas and lossless pixels are unpacked
 * with inflate() and put together by imageOf(). Data that cannot be used gives an empty image or a
 * Damaged error, and too many pixels give Unfit.
 */
#include "classroom/ui/slides/swf/Bitmaps.h"

#include "platform/pictures/PictureFile.h"

namespace swf {
namespace {

constexpr int longestSide = 8192;
constexpr qint64 mostPixels = 48'000'000;

// The values must stay in a row: readLossless() takes 1 << (format - Mapped) as the bytes of a
// pixel, which makes 1, 2 and 4.
enum LosslessFormat { Mapped = 3, Bits15 = 4, Bits32 = 5 };

// Movies carry tables and picture as two JPEG streams, and often a stray end and start before them. This makes one.
// What a camera noted about its position goes: a movie shows the picture as it lies.
QByteArray joinedJpeg(std::string_view bytes)
{
    constexpr std::uint8_t start = 0xd8, end = 0xd9, scan = 0xda, notes = 0xe1;
    QByteArray joined("\xff\xd8");
    while (bytes.size() >= 4 && bytes[0] == '\xff' && std::uint8_t(bytes[1]) != scan) {
        const std::uint8_t marker = bytes[1];
        const bool alone = marker == start || marker == end;
        // The stored length counts its own two bytes but not the marker: 0x00 0x43 makes a segment
        // of 2 + 67 = 69 bytes.
        const std::size_t length = 2 + (alone ? 0 : std::uint8_t(bytes[2]) << 8 | std::uint8_t(bytes[3]));
        // substr() stops where the data ends, so a length that is too long cannot make
        // remove_prefix() go beyond it.
        const std::string_view segment = bytes.substr(0, length);
        if (!alone && marker != notes)
            joined.append(segment.data(), segment.size());
        bytes.remove_prefix(segment.size());
    }
    return joined.append(bytes.data(), bytes.size());
}

// Colours come multiplied by their alpha; one that is brighter than that allows would overflow when it is blended.
QRgb premultiplied(int red, int green, int blue, int alpha)
{
    return qRgba(std::min(red, alpha), std::min(green, alpha), std::min(blue, alpha), alpha);
}

QRgb from15Bits(int value)
{
    return qRgb((value >> 10 & 31) * 255 / 31, (value >> 5 & 31) * 255 / 31, (value & 31) * 255 / 31);
}

template <class PixelAt>
QImage imageOf(QSize size, bool withAlpha, PixelAt pixelAt)
{
    QImage image(size, withAlpha ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y) {
        auto *row = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x)
            row[x] = pixelAt(x, y);
    }
    return image;
}

}

void Bitmaps::admit(QSize size)
{
    // Summed over the movie: after 8000 x 5000 pixels, another 4000 x 3000 make 52 million and are
    // refused.
    pixels += qint64(size.width()) * size.height();
    if (size.width() > longestSide || size.height() > longestSide || pixels > mostPixels)
        throw Unfit("the bitmaps are too large");
}

QImage Bitmaps::readPicture(std::string_view bytes)
{
    const bool isPng = bytes.starts_with("\x89PNG"), isGif = bytes.starts_with("GIF8");
    const PictureFile file(isPng || isGif ? QByteArray(bytes.data(), bytes.size()) : joinedJpeg(bytes));
    if (file.size().isEmpty())
        return {}; // the rest of the page is still worth showing
    admit(file.size());
    const QImage image = file.read();
    if (image.isNull())
        throw Damaged("a picture cannot be read");
    return image.convertToFormat(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
}

QImage Bitmaps::readWithTables(std::string_view bytes)
{
    constexpr std::size_t longestTables = 4096; // they are copied for every picture
    return readPicture(std::string(jpegTables.substr(0, longestTables)).append(bytes));
}

QImage Bitmaps::readWithAlpha(BitReader &in, int version)
{
    const std::size_t length = in.u32();
    if (version == 4)
        in.u16(); // how much to smooth its blocks
    const QImage colours = readPicture(in.bytes(length));
    const std::size_t width = colours.width(), size = width * colours.height();
    const std::string alphas = inflate(in.rest(), size);
    // With too few alphas the picture is shown without them.
    if (alphas.size() < size)
        return colours;
    return imageOf(colours.size(), true, [&](int x, int y) {
        const QRgb colour = reinterpret_cast<const QRgb *>(colours.constScanLine(y))[x];
        return premultiplied(qRed(colour), qGreen(colour), qBlue(colour), std::uint8_t(alphas[y * width + x]));
    });
}

QImage Bitmaps::readLossless(BitReader &in, bool withAlpha)
{
    const int format = in.u8();
    const QSize size{in.u16(), in.u16()};
    if (format < Mapped || format > Bits32)
        throw Damaged("a bitmap is of no known kind");
    admit(size);
    // The size of the table is stored less one: 255 means 256 colours.
    const std::size_t colours = format == Mapped ? in.u8() + 1 : 0, entry = withAlpha ? 4 : 3;
    // Rows are padded to four bytes: 5 mapped pixels take 8, and 3 pixels of 15 bits take 6 and
    // are padded to 8.
    const std::size_t depth = 1 << (format - Mapped), row = (size.width() * depth + 3) / 4 * 4;
    const std::size_t length = colours * entry + row * size.height();
    const std::string bytes = inflate(in.rest(), length);
    if (bytes.size() < length)
        return {};

    const auto *table = reinterpret_cast<const std::uint8_t *>(bytes.data());
    return imageOf(size, withAlpha, [&](int x, int y) {
        // The table lies before the pixels and is empty for the other formats. With 2 colours of 4
        // bytes and rows of 8, the mapped pixel (1, 2) is at 8 + 16 + 1 = 25.
        const std::uint8_t *at = table + colours * entry + y * row + x * depth;
        if (format == Bits32)
            return premultiplied(at[1], at[2], at[3], withAlpha ? at[0] : 255);
        if (format == Bits15)
            return from15Bits(at[0] << 8 | at[1]);
        // An index past the table would take pixel data for a colour, so it becomes clear, or
        // black where there is no alpha.
        if (*at >= colours)
            return qRgba(0, 0, 0, withAlpha ? 0 : 255);
        at = table + *at * entry;
        return premultiplied(at[0], at[1], at[2], withAlpha ? at[3] : 255);
    });
}

}
