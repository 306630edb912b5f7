#pragma once

#include "media/bytes.h"

#include <optional>

/// The datagrams of a call's video: H.264 in RTP, and two of its own.
namespace video {

using media::Bytes;
using media::ByteSpan;

constexpr std::uint8_t payloadType = 96;
/// So many packets are kept for sending again, and may wait for their turn.
constexpr std::size_t window = 1024;

/// Measures the way there and back: the other side returns it as it is.
struct Probe {
    std::uint32_t id = 0;
    std::uint32_t tick = 0;

    static std::optional<Probe> read(ByteSpan datagram);
    Bytes bytes() const;
};

struct ResendRequest {
    std::uint16_t first = 0;
    std::uint16_t last = 0;

    static std::optional<ResendRequest> read(ByteSpan datagram);
    Bytes bytes() const;
};

enum class Adaptation { Lower, Keep, Raise };

/// From the probes of five seconds: our own that came back, the other side's, and the delay of one way.
Adaptation adaptation(unsigned ownEchoes, unsigned peerProbes, unsigned delayMs);

}
