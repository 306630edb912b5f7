/*
 * Builds the sender's own packets and plain RTP ones, and cuts a packet of three frames into three
 * RTP packets with numbers of their own.
 */
#include "classroom/media/audio/voicePackets.h"

#include "classroom/media/common/RTPPacket.h"

namespace voicePackets {

media::Bytes toWire(const media::RtpHeader &header, unsigned level, std::uint32_t conferenceTime, media::ByteSpan speex)
{
    // A payload of 60 bytes at level 5 gives 0x003C0005. A level above 65535 would spill into the
    // length.
    media::Bytes wire = CRTPPacket::WithExtension(header, speex.size() << 16 | level, {});
    for (int shift = 0; shift < 32; shift += 8)
        wire.push_back(std::uint8_t(conferenceTime >> shift));
    media::append(wire, speex);
    return wire;
}

media::Bytes toRtp(media::RtpHeader header, media::ByteSpan payload)
{
    header.version = 2;
    header.extension = false;
    return header.packetWith(payload);
}

std::array<media::Bytes, 3> Splitter::Split(media::RtpHeader header, media::ByteSpan frames)
{
    constexpr std::uint32_t step = 640;
    if (timestamp == 0 && header.sequence == 0) {
        // One step back, so that the loop's first step lands on the packet's own numbers:
        // timestamp 9600 gives 9600, 10240 and 10880, and sequence 0 wraps through 65535 back to
        // 0.
        timestamp = header.timestamp - step;
        sequence = header.sequence - 1;
    }
    std::array<media::Bytes, 3> packets;
    // A remainder is dropped: 100 bytes make three frames of 33.
    const std::size_t size = frames.size() / packets.size();
    for (std::size_t frame = 0; frame < packets.size(); ++frame) {
        header.timestamp = timestamp += step;
        header.sequence = ++sequence;
        packets[frame] = toRtp(header, frames.subspan(frame * size, size));
    }
    return packets;
}

} // namespace voicePackets
