#pragma once

#include "media/bytes.h"

#include <array>
#include <optional>

namespace media {

/// The fixed header of RFC 3550.
struct RtpHeader {
    static constexpr std::size_t size = 12;

    std::uint8_t version = 2;
    bool padding = false;
    bool extension = false;
    std::uint8_t csrcCount = 0;
    bool marker = false;
    std::uint8_t payloadType = 0;
    std::uint16_t sequence = 0;
    std::uint32_t timestamp = 0;
    std::uint32_t ssrc = 0;

    /// Nothing when the packet is shorter than a header.
    static std::optional<RtpHeader> read(ByteSpan packet);
    std::array<std::uint8_t, size> bytes() const;
    Bytes packetWith(ByteSpan payload) const;
};

struct RtpPacket {
    RtpHeader header;
    ByteSpan payload; // without contributing sources, extension and padding

    /// Nothing unless it is a whole packet of version 2.
    static std::optional<RtpPacket> read(ByteSpan packet);
};

}
