#pragma once

#include "media/JitterBuffer.h"

enum VoicePayloadType : std::uint8_t { PAYLOAD_SPEEX_WB = 97, PAYLOAD_L16_8K = 107, PAYLOAD_L16_16K = 108 };

/// Makes the payload of one packet at a time, of mono sound.
class IVoiceEncoder
{
public:
    virtual ~IVoiceEncoder() = default;

    virtual int sampleRate() const = 0;
    virtual std::size_t packetSamples() const = 0;
    /// The payload stays until the next call.
    virtual media::ByteSpan Encode(media::SampleSpan packet) = 0;
};

/// Null for a payload type that is none of these.
std::unique_ptr<IVoiceEncoder> CreateVoiceEncoder(int payloadType);
std::unique_ptr<media::VoiceDecoder> CreateVoiceDecoder(int payloadType);
