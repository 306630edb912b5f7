#include "media/Resampler.h"

#include <speex/speex_resampler.h>

namespace media {

Resampler::Resampler(int fromRate, int toRate, int channels)
    : fromRate(fromRate), toRate(toRate), channels(channels), state(nullptr, speex_resampler_destroy)
{
    if (fromRate != toRate && fromRate > 0 && toRate > 0 && channels > 0)
        state.reset(speex_resampler_init(channels, fromRate, toRate, SPEEX_RESAMPLER_QUALITY_VOIP, nullptr));
}

void Resampler::convert(SampleSpan in, Samples &out)
{
    if (fromRate == toRate)
        out.insert(out.end(), in.begin(), in.end());
    if (!state)
        return;
    const std::size_t before = out.size();
    spx_uint32_t frames = in.size() / channels;
    spx_uint32_t made = std::uint64_t(frames) * toRate / fromRate + 2;
    out.resize(before + std::size_t(made) * channels);
    speex_resampler_process_interleaved_int(state.get(), in.data(), &frames, out.data() + before, &made);
    out.resize(before + std::size_t(made) * channels);
}

}
