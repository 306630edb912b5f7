/*
 * Decodes the fields of a movie from a view of its bytes, counting its position in bits. The other
 * readers are built on bits() and bytes(), which check for the end before they move and throw
 * Damaged there; bytes() also skips to a whole byte, which is what aligns u8() and the numbers
 * made of it. inflate() stands apart and unpacks zlib data into a string of its own.
 */
#include "classroom/ui/slides/swf/BitReader.h"

#include <zlib.h>

namespace swf {

std::uint32_t BitReader::bits(int count)
{
    if (position + count > data.size() * 8)
        throw Damaged("a record is cut off");
    std::uint32_t value = 0;
    for (; count > 0; --count, ++position)
        value = value << 1 | (std::uint8_t(data[position / 8]) >> (7 - position % 8) & 1);
    return value;
}

std::int32_t BitReader::signedBits(int count)
{
    // The shifts copy the top bit downwards: 101 in three bits becomes -3. A count of 0 is kept
    // out, as a shift by 32 is undefined.
    return count ? std::int32_t(bits(count) << (32 - count)) >> (32 - count) : 0;
}

std::string_view BitReader::bytes(std::size_t count)
{
    if (count > left())
        throw Damaged("a record is cut off");
    align();
    const std::string_view taken = data.substr(position / 8, count);
    position += count * 8;
    return taken;
}

std::uint16_t BitReader::u16()
{
    // Read in a statement of its own, because the operands of | have no fixed order: 0x34, 0x12
    // gives 0x1234.
    const unsigned low = u8();
    return low | u8() << 8;
}

std::uint32_t BitReader::u32()
{
    const std::uint32_t low = u16();
    return low | std::uint32_t(u16()) << 16;
}

std::string BitReader::text()
{
    std::string text;
    while (const char letter = u8())
        text += letter;
    return text;
}

QRectF BitReader::rectangle()
{
    align();
    const int width = bits(5);
    const double left = signedBits(width), right = signedBits(width);
    const double top = signedBits(width), bottom = signedBits(width);
    return {QPointF(left, top), QPointF(right, bottom)};
}

QTransform BitReader::matrix()
{
    const auto pair = [this](double unit) {
        const int width = bits(5);
        // Braces evaluate their values from left to right; in round brackets, x and y could be
        // read in either order.
        return QPointF{signedBits(width) / unit, signedBits(width) / unit};
    };
    align();
    const QPointF scale = flag() ? pair(65536) : QPointF(1, 1);
    const QPointF skew = flag() ? pair(65536) : QPointF();
    const QPointF shift = pair(1);
    return {scale.x(), skew.x(), skew.y(), scale.y(), shift.x(), shift.y()};
}

QRgb BitReader::colour(bool withAlpha)
{
    const int red = u8(), green = u8(), blue = u8();
    return qRgba(red, green, blue, withAlpha ? u8() : 255);
}

ColourTransform BitReader::colourTransform(bool withAlpha)
{
    align();
    // The flag for adding comes first, yet the factors are stored before the summands.
    const bool adds = flag(), multiplies = flag();
    const int width = bits(4), channels = withAlpha ? 4 : 3;
    ColourTransform colours;
    for (int i = 0; multiplies && i < channels; ++i)
        colours.multiply[i] = signedBits(width) / 256.f;
    for (int i = 0; adds && i < channels; ++i)
        colours.add[i] = signedBits(width);
    return colours;
}

std::string inflate(std::string_view packed, std::size_t most)
{
    z_stream stream = {};
    if (inflateInit(&stream) != Z_OK)
        return {};
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(packed.data()));
    stream.avail_in = packed.size();
    std::string bytes;
    for (int state = Z_OK; state == Z_OK && bytes.size() < most;) {
        bytes.resize(std::min(most, bytes.size() * 2 + 4096));
        // Set anew each time, since resize() may have moved the buffer.
        stream.next_out = reinterpret_cast<Bytef *>(bytes.data()) + stream.total_out;
        stream.avail_out = bytes.size() - stream.total_out;
        state = ::inflate(&stream, Z_NO_FLUSH);
    }
    bytes.resize(stream.total_out);
    inflateEnd(&stream);
    return bytes;
}

}
