#pragma once

#include "media/RtpHeader.h"

/// The packets of the audio channel. Behind the RTP header comes one word: the sender writes the payload's length and
/// its level there, and the server the key of the stream, into the upper four bits.
///   version 3, ours: the word, the sender's conference time (little-endian), then 60 ms of speex;
///   version 2, split: the word, then three frames of equal size.
namespace voicePackets {

constexpr std::size_t headerLength = 20;
constexpr std::size_t splitHeaderLength = 16;
/// Less than this is no voice.
constexpr std::size_t shortestPacket = 25;

media::Bytes toWire(const media::RtpHeader &header, unsigned level, std::uint32_t conferenceTime,
                    media::ByteSpan speex);

inline int channelKey(media::ByteSpan wire) { return wire[media::RtpHeader::size] >> 4; }
/// The plain RTP packet of this header and payload.
media::Bytes toRtp(media::RtpHeader header, media::ByteSpan payload);

/// Numbers the frames of one stream's split packets.
class Splitter
{
public:
    std::array<media::Bytes, 3> Split(media::RtpHeader header, media::ByteSpan frames);

private:
    std::uint32_t timestamp = 0;
    std::uint16_t sequence = 0;
};

} // namespace voicePackets
