#pragma once

#include <cstdint>
#include <span>
#include <vector>

/// Sound is 16-bit samples, mono unless it says otherwise.
namespace media {

using Samples = std::vector<std::int16_t>;
using SampleSpan = std::span<const std::int16_t>;

/// Adds a voice to the mix, as far as both reach. What would be too loud is clipped.
void mixInto(std::span<std::int16_t> mix, SampleSpan voice, float gain = 1);
void amplify(std::span<std::int16_t> samples, float gain);

/// The largest swing, 0 to 32767.
int peak(SampleSpan samples);
/// A peak as the 0 to 9 of a level meter.
int speechLevel(int peak);

/// From one or two interleaved channels to one or two.
Samples withChannels(SampleSpan samples, int from, int to);

}
