/*
 * Translates between 16-bit samples and the payloads of two codecs, Speex wideband and plain L16.
 * The two factory functions share one switch, so a payload type that can be encoded can also be
 * decoded. Speex keeps a state from packet to packet, so each stream needs a coder of its own. On
 * the decoding side duration tells how many samples a payload holds, and conceal fills in for
 * sound that is lacking.
 */
#include "classroom/media/voice/voiceCodecs.h"

#include <speex/speex.h>

#include <algorithm>
#include <array>

namespace {

constexpr int speexRate = 16000;
constexpr std::size_t speexFrame = 320;

// Owns the buffer inside SpeexBits. Copying is forbidden because both copies would free the same
// buffer.
struct Bits : SpeexBits {
    Bits() { speex_bits_init(this); }
    explicit Bits(media::ByteSpan payload) : Bits()
    {
        speex_bits_read_from(this, media::asText(payload).data(), int(payload.size()));
    }
    Bits(const Bits &) = delete;
    ~Bits() { speex_bits_destroy(this); }
};

using SpeexState = std::unique_ptr<void, void (*)(void *)>;

// Wideband, three frames of 20 ms a packet.
class SpeexEncoder : public IVoiceEncoder
{
public:
    SpeexEncoder()
    {
        // The order matters: speex meets a bitrate by choosing a quality itself, so the last
        // request has the final word.
        for (auto [request, value] :
             {std::pair{SPEEX_SET_QUALITY, 8}, {SPEEX_SET_COMPLEXITY, 6}, {SPEEX_SET_BITRATE, 22000}})
            speex_encoder_ctl(state.get(), request, &value);
    }

    int sampleRate() const override { return speexRate; }
    std::size_t packetSamples() const override { return 3 * speexFrame; }

    media::ByteSpan Encode(media::SampleSpan packet) override
    {
        speex_bits_reset(&bits);
        // Samples after the last whole frame are left out, so a packet should be packetSamples
        // long.
        for (; packet.size() >= speexFrame; packet = packet.subspan(speexFrame)) {
            std::array<std::int16_t, speexFrame> frame; // which speex may write to
            std::copy_n(packet.begin(), speexFrame, frame.begin());
            speex_encode_int(state.get(), frame.data(), &bits);
        }
        // Marks the end of the frames in the last byte, so that its spare bits are not taken for
        // another frame.
        speex_bits_insert_terminator(&bits);
        return media::asBytes({payload.data(), std::size_t(speex_bits_write(&bits, payload.data(), payload.size()))});
    }

private:
    SpeexState state{speex_encoder_init(&speex_wb_mode), speex_encoder_destroy};
    Bits bits;
    // Ample room: 22000 bits a second make about 165 bytes in 60 ms.
    std::array<char, 1024> payload;
};

class SpeexDecoder : public media::VoiceDecoder
{
public:
    int sampleRate() const override { return speexRate; }

    // A frame is a narrow band, and a wide one where a set bit follows.
    int duration(media::ByteSpan payload) const override
    {
        Bits bits(payload);
        int frames = 0;
        // Counts frames without decoding, which would change the decoder's state. The terminator
        // ends the loop, as it is too short or names no known sub-mode. Three frames give 960
        // samples.
        while (SkipBand(bits, speex_nb_mode, 0, 4)
               && (speex_bits_remaining(&bits) < 1 || !speex_bits_peek(&bits) || SkipBand(bits, speex_wb_mode, 1, 3)))
            ++frames;
        return frames * int(speexFrame);
    }

    void decode(media::ByteSpan payload, std::span<std::int16_t> out) override
    {
        Bits bits(payload);
        // A frame that is missing or damaged is concealed, so each whole frame of the output gets
        // written.
        for (; out.size() >= speexFrame; out = out.subspan(speexFrame))
            if (speex_decode_int(state.get(), &bits, out.data()) != 0)
                conceal(out.first(speexFrame));
    }

    // Without bits speex extrapolates from its state. It writes one frame of 320 samples whatever
    // the span's size, so the span must hold that many.
    void conceal(std::span<std::int16_t> out) override { speex_decode_int(state.get(), nullptr, out.data()); }

private:
    // A band opens with its flag and its sub-mode, which tells its length.
    static bool SkipBand(Bits &bits, const SpeexMode &mode, unsigned flag, int modeWidth)
    {
        const int remaining = speex_bits_remaining(&bits);
        // The flag and the sub-mode must both fit: 5 bits for a narrow band, 4 for a wide one.
        if (remaining <= modeWidth || speex_bits_unpack_unsigned(&bits, 1) != flag)
            return false;
        int length = int(speex_bits_unpack_unsigned(&bits, modeWidth));
        // The query takes the sub-mode in length and puts the number of bits there, negative for
        // an unknown one.
        speex_mode_query(&mode, SPEEX_SUBMODE_BITS_PER_FRAME, &length);
        if (length <= modeWidth || length > remaining)
            return false;
        // The length includes the flag and the sub-mode, already read: of a narrow band of 300
        // bits, 295 are left to skip.
        speex_bits_advance(&bits, length - modeWidth - 1);
        return true;
    }

    SpeexState state{speex_decoder_init(&speex_wb_mode), speex_decoder_destroy};
};

// The samples themselves, in network order, 20 ms a packet.
class L16Codec : public IVoiceEncoder, public media::VoiceDecoder
{
public:
    explicit L16Codec(int rate) : rate(rate) {}

    int sampleRate() const override { return rate; }
    // At 8000 that is 160 samples, or 320 bytes of payload.
    std::size_t packetSamples() const override { return rate / 50; }
    int duration(media::ByteSpan bytes) const override { return int(bytes.size() / 2); }

    media::ByteSpan Encode(media::SampleSpan packet) override
    {
        payload.clear();
        for (const std::int16_t sample : packet)
            media::appendBigEndian(payload, sample, 2);
        return payload;
    }

    void decode(media::ByteSpan bytes, std::span<std::int16_t> out) override
    {
        // The payload must hold two bytes for each sample of the output, so the output may not
        // exceed what duration tells. The cast restores the sign: ff fe becomes -2.
        for (std::size_t i = 0; i < out.size(); ++i)
            out[i] = std::int16_t(media::bigEndian(bytes.subspan(2 * i, 2)));
    }

    void conceal(std::span<std::int16_t> out) override { std::ranges::fill(out, 0); }

private:
    const int rate;
    media::Bytes payload;
};

template <class Coder, class Speex>
std::unique_ptr<Coder> create(int payloadType)
{
    switch (payloadType) {
    case PAYLOAD_SPEEX_WB: return std::make_unique<Speex>();
    case PAYLOAD_L16_8K: return std::make_unique<L16Codec>(8000);
    case PAYLOAD_L16_16K: return std::make_unique<L16Codec>(16000);
    default: return nullptr;
    }
}

} // namespace

std::unique_ptr<IVoiceEncoder> CreateVoiceEncoder(int payloadType)
{
    return create<IVoiceEncoder, SpeexEncoder>(payloadType);
}

std::unique_ptr<media::VoiceDecoder> CreateVoiceDecoder(int payloadType)
{
    return create<media::VoiceDecoder, SpeexDecoder>(payloadType);
}
