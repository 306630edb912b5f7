/*
 * Turns RTP packets into pieces of sound: Receive files them in the jitter buffer of the current
 * stream, and MixInto takes 10 ms at a time, resamples, cleans and mixes it. A stream exists only
 * while the channel plays.
 */
#include "classroom/media/voice/VoiceReceiver.h"

#include "classroom/media/voice/AudioDeviceModule.h"
#include "classroom/media/voice/voiceCodecs.h"
#include "media/RtpHeader.h"

// The buffer is the last member, so the decoder's rate is read before the decoder moves away. At
// 16000 a piece is 160 samples.
CVoiceReceiver::Stream::Stream(std::uint32_t ssrc, int payloadType, std::unique_ptr<media::VoiceDecoder> decoder)
    : ssrc(ssrc), payloadType(payloadType), decoded(decoder->sampleRate() / 100),
      resampler(decoder->sampleRate(), voiceRate), buffer(std::move(decoder))
{
}

bool CVoiceReceiver::Receive(media::ByteSpan bytes)
{
    const auto packet = media::RtpPacket::read(bytes);
    if (!packet || !playing)
        return packet.has_value();
    const media::RtpHeader &header = packet->header;
    if (!stream || stream->ssrc != header.ssrc || stream->payloadType != header.payloadType) {
        // Made before the old stream is replaced, so an unknown payload type leaves that one
        // playing.
        auto decoder = CreateVoiceDecoder(header.payloadType);
        if (!decoder)
            return false;
        stream.emplace(header.ssrc, header.payloadType, std::move(decoder));
    }
    stream->buffer.put(header.timestamp, packet->payload); // one that is late or repeated is nobody's failure
    return true;
}

void CVoiceReceiver::MixInto(std::span<std::int16_t> piece)
{
    sound.clear();
    if (stream && stream->buffer.read(stream->decoded)) {
        stream->resampler.convert(stream->decoded, sound);
        if (processor)
            processor->clean(sound);
        media::mixInto(piece, sound);
    }
    meter.Add(sound);
}

void CVoiceReceiver::SetPlaying(bool on)
{
    playing = on;
    if (on)
        return;
    stream.reset();
    meter = {};
}

bool CVoiceReceiver::SetProcessing(const media::VoiceProcessor::Options &options)
{
    if (!processor)
        processor = media::VoiceProcessor::create(voiceRate);
    if (!processor)
        return false;
    // Stored only once a processor exists, so a failure leaves GetProcessing unchanged.
    processing = options;
    processor->configure(options);
    return true;
}
