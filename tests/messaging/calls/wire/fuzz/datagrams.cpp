#include "messaging/calls/wire/Packetizer.h"
#include "messaging/calls/wire/ReorderBuffer.h"
#include "messaging/calls/wire/relay.h"
#include "tests/support/Fuzz.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

using media::Bytes;
using media::ByteSpan;

namespace {

std::string text(const Bytes &bytes) { return {bytes.begin(), bytes.end()}; }

// What is read must be written as it came.
template <typename Packet>
void readBack(const Bytes &datagram)
{
    if (const auto packet = Packet::read(datagram); packet && packet->bytes() != datagram)
        std::abort();
}

void readRelay(std::string_view input)
{
    // With the right check byte, or next to nothing would get past it.
    Bytes datagram(input.begin(), input.end());
    datagram.push_back(std::accumulate(input.begin(), input.end(), 0, std::bit_xor()));
    readBack<relay::Request>(datagram);
    readBack<relay::Message>(datagram);
    relay::Answer::read(media::asBytes(input));
    relay::Answer::readChecked(datagram);
}

// One receiver and one sender take all inputs, so that each meets what the others have left.
void readVideo(std::string_view input)
{
    static std::chrono::milliseconds now;
    static video::ReorderBuffer buffer([](ByteSpan packet) { media::RtpPacket::read(packet); }, [](auto) {});
    static video::Packetizer packetizer(1, 0, [](ByteSpan) {});
    const ByteSpan datagram = media::asBytes(input);
    video::Probe::read(datagram);
    if (const auto request = video::ResendRequest::read(datagram))
        packetizer.resend({request->first, std::uint16_t(std::min<int>(request->last, request->first + 100))});
    packetizer.SendNalu(datagram, true);
    buffer.put(datagram, now += std::chrono::milliseconds(input.size()));
    buffer.mendGaps(now, {});
}

std::string unchecked(const Bytes &bytes) { return text(bytes).substr(0, bytes.size() - 1); }

const FuzzTarget relayTarget("relay", readRelay,
                             {unchecked(relay::Request{relay::RegistrationKind, 1, {"c1", 7, "m"}}.bytes()),
                              unchecked(relay::Request{relay::QuitKind, 1, {"c1", 7, "m"}}.bytes()),
                              unchecked(relay::Answer().bytes()),
                              unchecked(relay::Message{.payload = media::asBytes("stun")}.bytes())});
const FuzzTarget videoTarget("video", readVideo,
                             {text(video::Probe{1, 2}.bytes()), text(video::ResendRequest{1, 2}.bytes()),
                              text(media::RtpHeader{.payloadType = 96, .sequence = 300}.packetWith(Bytes(9, 0x41)))});

}
