#pragma once

#include "classroom/media/voice/voiceCodecs.h"
#include "media/Resampler.h"
#include "media/RtpHeader.h"

/// The sending side of a voice channel: pieces of sound become RTP packets that tell their loudness (RFC 6464). It
/// keeps no lock.
class CVoiceSender
{
public:
    CVoiceSender(int payloadType, std::unique_ptr<IVoiceEncoder> encoder);

    /// A packet when this piece completes one, unless none of its pieces had a voice.
    std::optional<media::Bytes> Add(media::SampleSpan piece, bool voiced);

    bool sending = false;
    media::RtpHeader header;

private:
    std::unique_ptr<IVoiceEncoder> encoder;
    media::Resampler resampler;
    media::Samples waiting;
    bool heard = false;
};
