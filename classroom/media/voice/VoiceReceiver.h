#pragma once

#include "classroom/media/voice/LevelMeter.h"
#include "media/JitterBuffer.h"
#include "media/Resampler.h"
#include "media/VoiceProcessor.h"

/// The playing side of a voice channel: the packets of one speaker at a time become pieces of sound. It keeps no lock.
class CVoiceReceiver
{
public:
    /// False for what is no RTP packet of a codec that we know.
    bool Receive(media::ByteSpan packet);
    void MixInto(std::span<std::int16_t> piece);

    bool IsPlaying() const { return playing; }
    /// What comes while it does not play is dropped.
    void SetPlaying(bool on);
    const media::VoiceProcessor::Options &GetProcessing() const { return processing; }
    bool SetProcessing(const media::VoiceProcessor::Options &options);
    unsigned GetLevel() const { return meter.level; }

private:
    struct Stream {
        Stream(std::uint32_t ssrc, int payloadType, std::unique_ptr<media::VoiceDecoder> decoder);

        const std::uint32_t ssrc;
        const int payloadType;
        media::Samples decoded;
        media::Resampler resampler;
        media::JitterBuffer buffer;
    };

    bool playing = false;
    std::optional<Stream> stream;
    media::Samples sound;
    media::VoiceProcessor::Options processing;
    std::unique_ptr<media::VoiceProcessor> processor;
    CLevelMeter meter;
};
