#include "media/RtpHeader.h"

#include <algorithm>

namespace media {

std::optional<RtpHeader> RtpHeader::read(ByteSpan packet)
{
    if (packet.size() < size)
        return std::nullopt;
    return RtpHeader{.version = std::uint8_t(packet[0] >> 6),
                     .padding = bool(packet[0] & 0x20),
                     .extension = bool(packet[0] & 0x10),
                     .csrcCount = std::uint8_t(packet[0] & 0x0f),
                     .marker = bool(packet[1] & 0x80),
                     .payloadType = std::uint8_t(packet[1] & 0x7f),
                     .sequence = std::uint16_t(bigEndian(packet.subspan(2, 2))),
                     .timestamp = bigEndian(packet.subspan(4, 4)),
                     .ssrc = bigEndian(packet.subspan(8, 4))};
}

std::array<std::uint8_t, RtpHeader::size> RtpHeader::bytes() const
{
    std::array<std::uint8_t, size> out{std::uint8_t(version << 6 | padding << 5 | extension << 4 | (csrcCount & 0x0f)),
                                       std::uint8_t(marker << 7 | (payloadType & 0x7f))};
    putBigEndian(std::span(out).subspan(2, 2), sequence);
    putBigEndian(std::span(out).subspan(4, 4), timestamp);
    putBigEndian(std::span(out).subspan(8, 4), ssrc);
    return out;
}

Bytes RtpHeader::packetWith(ByteSpan payload) const
{
    Bytes packet(size + payload.size());
    std::ranges::copy(payload, std::ranges::copy(bytes(), packet.begin()).out);
    return packet;
}

std::optional<RtpPacket> RtpPacket::read(ByteSpan packet)
{
    const auto header = RtpHeader::read(packet);
    if (!header || header->version != 2)
        return std::nullopt;
    std::size_t start = RtpHeader::size + 4 * header->csrcCount;
    if (header->extension) {
        if (packet.size() < start + 4)
            return std::nullopt;
        start += 4 + 4 * bigEndian(packet.subspan(start + 2, 2));
    }
    const std::size_t padding = header->padding ? packet.back() : 0;
    if (packet.size() < start + padding)
        return std::nullopt;
    return RtpPacket{*header, packet.subspan(start, packet.size() - start - padding)};
}

}
