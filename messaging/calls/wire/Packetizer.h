#pragma once

#include "media/RtpHeader.h"
#include "messaging/calls/wire/video.h"

#include <functional>

namespace video {

/// Cuts NAL units into RTP packets (RFC 6184: single units and FU-A), and keeps the latest for those who missed one.
class Packetizer
{
public:
    using Send = std::function<void(ByteSpan packet)>;

    Packetizer(std::uint32_t ssrc, std::uint16_t firstSequence, Send send);

    /// The unit comes without its start code.
    void SendNalu(ByteSpan unit, bool isLastOfPicture);
    void resend(const ResendRequest &request) const;

private:
    void sendPacket(ByteSpan prefix, ByteSpan piece, bool marker);

    const Send send;
    media::RtpHeader header;
    std::vector<Bytes> sent{window};
};

}
