#pragma once

#include "platform/base/Configuration.h"
#include "platform/device/StandIns.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <mutex>
#include <numbers>

/// The amplitude of one frequency in sound of one channel; the stand-in microphone's tone has 8192.
inline double amplitudeOf(double hertz, std::span<const std::int16_t> samples, int rate)
{
    // Short stretches, so that a gap, after which the tone goes on in another phase, costs little.
    const std::size_t stretch = std::size_t(rate / 20), count = samples.size() / stretch;
    double total = 0;
    for (std::size_t start = 0; start < count * stretch; start += stretch) {
        std::complex<double> sum;
        for (std::size_t index = 0; index < stretch; ++index)
            sum +=
                std::polar(1.0, 2 * std::numbers::pi * hertz * double(index) / rate) * double(samples[start + index]);
        total += 2 * std::abs(sum) / double(stretch);
    }
    return count ? total / double(count) : 0;
}

/// Puts a stand-in in the speaker's place, and keeps all that is played for as long as it lives.
class SpeakerEar
{
public:
    SpeakerEar()
    {
        configuration::set("speaker", "silence");
        device::StandIns::listen([this](std::span<const std::int16_t> piece) {
            const std::scoped_lock lock(mutex);
            samples.insert(samples.end(), piece.begin(), piece.end());
        });
    }
    ~SpeakerEar() { device::StandIns::listen({}); }

    /// Everything, or only the last so many samples.
    std::vector<std::int16_t> heard(std::size_t last = SIZE_MAX) const
    {
        const std::scoped_lock lock(mutex);
        return {samples.end() - std::ptrdiff_t(std::min(last, samples.size())), samples.end()};
    }

    /// Whether a tone was in the last fifth of a second, of a speaker with one channel.
    bool hears(double hertz, int rate) const { return amplitudeOf(hertz, heard(std::size_t(rate / 5)), rate) > 1000; }

private:
    mutable std::mutex mutex;
    std::vector<std::int16_t> samples;
};
