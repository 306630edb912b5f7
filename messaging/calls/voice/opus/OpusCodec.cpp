/*
 * Puts libopus behind the VoiceEncoder and media::VoiceDecoder interfaces, and hands both out
 * through factories that take a sample rate. The decoder's decode, conceal and recover all end in
 * fill. Failures show as null from a factory, as empty bytes from encode and as silence from the
 * decoder.
 */
#include "messaging/calls/voice/OpusCodec.h"

#include <opus.h>

#include <algorithm>

namespace {

constexpr int bitrate = 32'000, expectedLossPercent = 10, longestPacket = 1275;

class Encoder : public VoiceEncoder
{
public:
    explicit Encoder(int rate)
        : state(opus_encoder_create(rate, 1, OPUS_APPLICATION_VOIP, nullptr), opus_encoder_destroy)
    {
        if (!state)
            return;
        opus_encoder_ctl(state.get(), OPUS_SET_BITRATE(bitrate));
        opus_encoder_ctl(state.get(), OPUS_SET_SIGNAL(OPUS_SIGNAL_VOICE));
        // In-band FEC lets a packet carry a coarser copy of the frame before it, which recover
        // decodes. Opus spends bits on that copy only when it expects loss, so this setting needs
        // the next one.
        opus_encoder_ctl(state.get(), OPUS_SET_INBAND_FEC(1));
        opus_encoder_ctl(state.get(), OPUS_SET_PACKET_LOSS_PERC(expectedLossPercent));
    }

    media::Bytes encode(media::SampleSpan frame) override
    {
        std::uint8_t packet[longestPacket];
        const int size = opus_encode(state.get(), frame.data(), int(frame.size()), packet, sizeof packet);
        // A negative size is an error code and becomes an empty result.
        return {packet, packet + std::max(size, 0)};
    }

    const std::unique_ptr<OpusEncoder, void (*)(OpusEncoder *)> state;
};

class Decoder : public media::VoiceDecoder
{
public:
    explicit Decoder(int rate) : rate(rate), state(opus_decoder_create(rate, 1, nullptr), opus_decoder_destroy) {}

    int sampleRate() const override { return rate; }

    int duration(media::ByteSpan payload) const override
    {
        return std::max(0, opus_packet_get_nb_samples(payload.data(), int(payload.size()), rate));
    }

    void decode(media::ByteSpan payload, std::span<std::int16_t> out) override { fill(out, payload, false); }
    void conceal(std::span<std::int16_t> out) override { fill(out, {}, false); }
    void recover(media::ByteSpan following, std::span<std::int16_t> out) override { fill(out, following, true); }

    void fill(std::span<std::int16_t> out, media::ByteSpan payload, bool withCopyOfFrameBefore)
    {
        // An empty payload makes Opus invent sound for a lost packet, as long as `out` is. For
        // this and for recovery, that length must be a multiple of 2.5 ms.
        const int count = opus_decode(state.get(), payload.data(), int(payload.size()), out.data(), int(out.size()),
                                      withCopyOfFrameBefore);
        // What was not decoded becomes silence: 480 samples into room for 960 leave 480 zeros, and
        // an error clears it all.
        std::ranges::fill(out.subspan(std::max(count, 0)), 0);
    }

    const int rate;
    const std::unique_ptr<OpusDecoder, void (*)(OpusDecoder *)> state;
};

template <typename Codec>
Codec *make(int sampleRate)
{
    auto codec = std::make_unique<Codec>(sampleRate);
    // The caller owns the released codec; one without a state is deleted here.
    return codec->state ? codec.release() : nullptr;
}

}

VoiceEncoder *newOpusEncoder(int sampleRate) { return make<Encoder>(sampleRate); }

media::VoiceDecoder *newOpusDecoder(int sampleRate) { return make<Decoder>(sampleRate); }
