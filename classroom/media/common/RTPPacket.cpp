/*
 * Splits a received packet into header and payload, and builds packets whose extension is one bare
 * word.
 */
#include "classroom/media/common/RTPPacket.h"

#include <algorithm>

std::optional<CRTPPacket> CRTPPacket::Read(media::ByteSpan bytes)
{
    const auto header = media::RtpHeader::read(bytes);
    if (!header)
        return std::nullopt;
    std::size_t length = media::RtpHeader::size + 4 * header->csrcCount;
    if (header->extension) {
        // A first half of 0 means that the second half counts the words behind it: 0x00000002
        // makes 4 + 4 * 2 = 12 bytes, while 0x12345678 is the whole extension, 4 bytes.
        const bool counted = bytes.size() >= length + 4 && media::bigEndian(bytes.subspan(length, 2)) == 0;
        length += 4 + (counted ? 4 * media::bigEndian(bytes.subspan(length + 2, 2)) : 0);
    }
    return CRTPPacket{*header, length, bytes.subspan(std::min(length, bytes.size()))};
}

media::Bytes CRTPPacket::WithExtension(media::RtpHeader header, std::uint32_t word, media::ByteSpan payload)
{
    header.extension = true;
    header.csrcCount = 0;
    media::Bytes packet = header.packetWith({});
    media::appendBigEndian(packet, word, 4);
    media::append(packet, payload);
    return packet;
}
