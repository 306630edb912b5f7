/*
 * Collects the NAL units of a picture from RTP packets until the marker bit closes it, then
 * releases them in one piece. Single units and fragments both go through begin, which writes a
 * start code and header, and add, which keeps to the size limit.
 */
#include "messaging/calls/pictures/AccessUnitBuilder.h"

#include "media/h264.h"

#include <utility>

using namespace media;

namespace {

constexpr int payloadType = 96, lastSingleType = 23, fragmentType = 28;
constexpr std::uint8_t startBit = 0x80, endBit = 0x40;
constexpr std::size_t startCodeSize = 4;

}

Bytes AccessUnitBuilder::take(const RtpPacket &packet)
{
    // The sum is cut to 16 bits, so 0 rightly follows 65535. This comes before the check of the
    // payload type, so packets of other types count in the sequence too.
    if (std::uint16_t(std::exchange(lastSequence, packet.header.sequence) + 1) != packet.header.sequence) {
        hasSeenKey = false;
        drop();
    }
    if (packet.header.payloadType != payloadType)
        return {};
    const int type = h264::typeOf(packet.payload);
    bool isWhole = false;
    if (type == fragmentType) {
        isWhole = takeFragment(packet.payload);
    } else if (type >= 1 && type <= lastSingleType) {
        begin(packet.payload[0]);
        add(packet.payload.subspan(1));
        isInFragment = false;
        isWhole = true;
    }
    return isWhole && packet.header.marker ? finish() : Bytes();
}

// True when it was the last of its unit.
bool AccessUnitBuilder::takeFragment(ByteSpan payload)
{
    // A fragment that continues nothing cannot be used, and the units collected so far go with it.
    if (payload.size() < 2 || (!(payload[1] & startBit) && !isInFragment)) {
        drop();
        return false;
    }
    if (payload[1] & startBit)
        begin((payload[0] & 0xe0) | (payload[1] & 0x1f));
    add(payload.subspan(2));
    isInFragment = !(payload[1] & endBit);
    return !isInFragment;
}

void AccessUnitBuilder::begin(std::uint8_t header)
{
    const std::uint8_t opening[] = {0, 0, 0, 1, header};
    add(opening);
    hasSeenKey |= h264::typeOf({&header, 1}) == h264::KeySlice;
}

void AccessUnitBuilder::add(ByteSpan bytes)
{
    // Once set, this holds until finish or drop, so no later, smaller piece is joined on behind a
    // hole.
    isTooLarge |= units.size() + bytes.size() > largestUnit;
    if (!isTooLarge)
        append(units, bytes);
}

Bytes AccessUnitBuilder::finish()
{
    Bytes whole = std::exchange(units, {});
    if (std::exchange(isTooLarge, false)) {
        hasSeenKey = false; // what follows builds on the picture that is dropped
        return {};
    }
    const int first = h264::typeOf(ByteSpan(whole).subspan(startCodeSize));
    // Parameter sets may pass before a key frame, because the decoder needs them for it.
    return hasSeenKey || first == h264::Sps || first == h264::Pps ? whole : Bytes();
}

void AccessUnitBuilder::drop()
{
    units.clear();
    isInFragment = isTooLarge = false;
}
