/*
 * Arithmetic on 16-bit samples: mixing, gain, level metering and conversion between mono and
 * stereo. Results of a gain are clipped, not wrapped around.
 */
#include "media/sound.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace media {

namespace {

std::int16_t clipped(float sample)
{
    // A NaN would pass through the clamp, and converting it to an integer is undefined.
    return std::int16_t(std::isnan(sample) ? 0 : std::clamp(sample, -32768.f, 32767.f));
}

}

void mixInto(std::span<std::int16_t> mix, SampleSpan voice, float gain)
{
    for (std::size_t i = 0; i < std::min(mix.size(), voice.size()); ++i)
        mix[i] = clipped(mix[i] + std::floor(voice[i] * gain));
}

void amplify(std::span<std::int16_t> samples, float gain)
{
    for (std::int16_t &sample : samples)
        sample = clipped(sample * gain);
}

int peak(SampleSpan samples)
{
    int largest = 0;
    for (const int sample : samples)
        largest = std::max(largest, std::abs(sample));
    // The swing of -32768 is 32768, one more than the promised range.
    return std::min(largest, 32767);
}

int speechLevel(int peak)
{
    constexpr std::array thresholds{1000, 2000, 3000, 4000, 6000, 10000, 15000, 19000, 22000};
    // Counts the thresholds that are reached: 999 gives 0, 1000 gives 1, and 22000 or more gives
    // 9.
    return int(std::ranges::upper_bound(thresholds, peak) - thresholds.begin());
}

Samples withChannels(SampleSpan samples, int from, int to)
{
    if (from == to)
        return {samples.begin(), samples.end()};
    Samples out(from == 1 ? samples.size() * 2 : samples.size() / 2);
    // Mono samples are doubled; a stereo pair is averaged as int, so 3 and 4 give 8 / 2 = 4.
    for (std::size_t i = 0; i < out.size(); ++i)
        out[i] = from == 1 ? samples[i / 2] : std::int16_t((samples[2 * i] + samples[2 * i + 1] + 1) / 2);
    return out;
}

}
