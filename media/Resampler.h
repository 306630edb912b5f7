#pragma once

#include "media/sound.h"

#include <memory>

struct SpeexResamplerState_;

namespace media {

/// Brings a stream of sound to another sampling rate, piece by piece and without seams.
class Resampler
{
public:
    Resampler(int fromRate, int toRate, int channels = 1);

    /// Appends to `out`; nothing when the rates or channels make no sense.
    void convert(SampleSpan in, Samples &out);

private:
    int fromRate, toRate, channels;
    std::unique_ptr<SpeexResamplerState_, void (*)(SpeexResamplerState_ *)> state;
};

}
