#include "messaging/calls/wire/video.h"

namespace video {

using media::bigEndian;

namespace {

constexpr std::uint8_t probeKind = 0xFA, resendKind = 0xFB;

// Both datagrams are their kind and two numbers of one width.
template <typename Datagram, typename Number>
std::optional<Datagram> readPair(std::uint8_t kind, ByteSpan datagram)
{
    constexpr std::size_t width = sizeof(Number);
    if (datagram.size() < 1 + 2 * width || datagram[0] != kind)
        return std::nullopt;
    return Datagram{Number(bigEndian(datagram.subspan(1, width))),
                    Number(bigEndian(datagram.subspan(1 + width, width)))};
}

template <typename Number>
Bytes pairOf(std::uint8_t kind, Number first, Number second)
{
    Bytes out{kind};
    media::appendBigEndian(out, first, sizeof first);
    media::appendBigEndian(out, second, sizeof second);
    return out;
}

}

std::optional<Probe> Probe::read(ByteSpan datagram) { return readPair<Probe, std::uint32_t>(probeKind, datagram); }

Bytes Probe::bytes() const { return pairOf(probeKind, id, tick); }

std::optional<ResendRequest> ResendRequest::read(ByteSpan datagram)
{
    return readPair<ResendRequest, std::uint16_t>(resendKind, datagram);
}

Bytes ResendRequest::bytes() const { return pairOf(resendKind, first, last); }

Adaptation adaptation(unsigned ownEchoes, unsigned peerProbes, unsigned delay)
{
    // A hundred probes leave in that time, so the bare count is a percentage too.
    const unsigned share = peerProbes ? ownEchoes * 100 / peerProbes : ownEchoes;
    if (share >= 99 && delay < 300)
        return Adaptation::Raise;
    if ((share <= 85 && delay > 300) || (share <= 80 && delay > 150) || share <= 70 || delay > 600)
        return Adaptation::Lower;
    return Adaptation::Keep;
}

}
