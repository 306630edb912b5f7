#include "media/h264.h"
#include "messaging/calls/pictures/AccessUnitBuilder.h"
#include "tests/support/Fuzz.h"

#include <cstdlib>

namespace {

using namespace media;

const Bytes sps{0x67, 0x64, 0x00, 0x1e, 0xac, 0xb4, 0x09, 0x05, 0xb4, 0x20, 0x00, 0x00, 0x03, 0x00, 0x20};

// Datagrams, each behind its length.
std::string stream(std::initializer_list<Bytes> payloads)
{
    Bytes bytes;
    RtpHeader header{.marker = true, .payloadType = 96};
    for (const Bytes &payload : payloads) {
        ++header.sequence;
        bytes.push_back(std::uint8_t(RtpHeader::size + payload.size()));
        append(bytes, header.packetWith(payload));
    }
    return std::string(asText(bytes));
}

void readPackets(std::string_view input)
{
    AccessUnitBuilder builder;
    while (!input.empty()) {
        const std::string_view datagram = input.substr(1, std::uint8_t(input[0]));
        input.remove_prefix(1 + datagram.size());
        const Bytes alone(datagram.begin(), datagram.end());
        const auto packet = RtpPacket::read(alone);
        const Bytes units = packet ? builder.take(*packet) : Bytes();
        if (!units.empty() && (units.size() < 5 || bigEndian(ByteSpan(units).first(4)) != 1))
            std::abort();
        for (const ByteSpan unit : h264::splitAtStartCodes(units))
            h264::codedSize(unit);
    }
}

const FuzzTarget packets("packets", readPackets,
                         {stream({sps, {0x68, 0xef}, {0x7c, 0x85, 1}, {0x7c, 5, 2}, {0x7c, 0x45, 3}, {0x41, 4}})});
const FuzzTarget parameterSets("parameter sets", [](std::string_view input) { h264::codedSize(asBytes(input)); },
                               {std::string(asText(sps))});

}
