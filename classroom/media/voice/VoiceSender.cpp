/*
 * Gathers resampled pieces until they fill a packet of the encoder, then sends or drops it as a
 * whole.
 */
#include "classroom/media/voice/VoiceSender.h"

#include "classroom/media/voice/AudioDeviceModule.h"

#include <cmath>
#include <numeric>
#include <utility>

namespace {

// Decibels below the loudest, 0 to 127.
std::uint8_t audioLevel(media::SampleSpan samples)
{
    // Silence gives an infinite value, which becomes 127; a tenth of full amplitude gives 20. The
    // sum is a double because two full-scale squares already overflow an int.
    const double energy = std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
    return std::uint8_t(std::min(127.0, -10 * std::log10(energy / double(samples.size()) / (32768.0 * 32768))));
}

} // namespace

CVoiceSender::CVoiceSender(int payloadType, std::unique_ptr<IVoiceEncoder> codec)
    : header{.extension = true, .payloadType = std::uint8_t(payloadType)}, encoder(std::move(codec)),
      resampler(voiceRate, encoder->sampleRate())
{
}

std::optional<media::Bytes> CVoiceSender::Add(media::SampleSpan piece, bool voiced)
{
    resampler.convert(piece, waiting);
    heard = heard || voiced;
    const std::size_t count = encoder->packetSamples();
    if (waiting.size() < count)
        return std::nullopt;

    std::optional<media::Bytes> packet;
    if (std::exchange(heard, false)) {
        const media::SampleSpan samples(waiting.data(), count);
        // One extension element of one byte: the voice flag with the level, so 20 becomes 0x94.
        packet =
            header.packetWith(media::Bytes{0xbe, 0xde, 0, 1, 0x10, std::uint8_t(0x80 | audioLevel(samples)), 0, 0});
        media::append(*packet, encoder->Encode(samples));
        ++header.sequence;
    }
    // Advances for dropped packets too, while the sequence does not, so a receiver sees a pause
    // and no loss.
    header.timestamp += count;
    waiting.erase(waiting.begin(), waiting.begin() + count);
    return packet;
}
