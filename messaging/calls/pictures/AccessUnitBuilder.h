#pragma once

#include "media/RtpHeader.h"

/// Puts H.264 together again from RTP packets that come in order (RFC 6184: single units and FU-A). After a gap it
/// gives nothing but parameter sets until a key frame begins.
class AccessUnitBuilder
{
public:
    static constexpr std::size_t largestUnit = 65'536;

    /// The NAL units, with start codes, that this packet completes; mostly none.
    [[nodiscard]] media::Bytes take(const media::RtpPacket &packet);

private:
    bool takeFragment(media::ByteSpan payload);
    void begin(std::uint8_t header);
    void add(media::ByteSpan bytes);
    media::Bytes finish();
    void drop();

    media::Bytes units;
    std::uint16_t lastSequence = 0;
    bool isInFragment = false;
    bool hasSeenKey = false;
    bool isTooLarge = false;
};
