#pragma once

#include "media/JitterBuffer.h"

/// Opus for speech, with one channel.
class VoiceEncoder
{
public:
    virtual ~VoiceEncoder() = default;

    /// Empty when the samples are no frame that Opus knows.
    virtual media::Bytes encode(media::SampleSpan frame) = 0;
};

/// In the module messaging/calls/voice/opus; null when the library refuses.
extern "C" VoiceEncoder *newOpusEncoder(int sampleRate);
extern "C" media::VoiceDecoder *newOpusDecoder(int sampleRate);
