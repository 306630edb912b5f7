/*
 * Reads and writes the size, rate, quality type and parameter sets of a stream: four 16-bit
 * numbers, 8 bytes in all, and then the record.
 */
#include "classroom/media/video/SequenceHeader.h"

#include "classroom/base/ByteStream.h"

#include <algorithm>

namespace {

constexpr std::size_t fieldsLength = 8;

} // namespace

std::optional<SequenceHeader> SequenceHeader::Read(media::ByteSpan packet)
{
    CDataPackage package = CDataPackage::Wrap(media::asText(packet));
    CByteStreamT stream(package);
    std::uint16_t width = 0, height = 0, rateAndType = 0, length = 0;
    if (!(stream >> width >> height >> rateAndType >> length))
        return std::nullopt;
    const media::ByteSpan rest = packet.subspan(fieldsLength);
    // The lower 12 bits are the frame rate and the upper 4 the type: 0x301E is type 3 at 30
    // frames. The record points into `packet`, whose bytes must outlive it.
    return SequenceHeader{width, height, rateAndType & 0xfff, rateAndType >> 12,
                          rest.first(std::min<std::size_t>(length, rest.size()))};
}

CDataPackage SequenceHeader::Write() const
{
    CDataPackage package(fieldsLength + record.size());
    CByteStreamT stream(package);
    stream << width << height << std::uint16_t((frameRate & 0xfff) | qpType << 12) << std::uint16_t(record.size());
    stream.Write(record.data(), record.size());
    return package;
}
