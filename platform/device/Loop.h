#pragma once

#include <QString>

#include <cmath>
#include <cstdint>
#include <vector>

namespace device {

/// Sound of one channel. Past its end it begins again.
struct Loop {
    int rate = 0;
    std::vector<std::int16_t> samples;

    std::int16_t at(qint64 frame, int wantedRate) const
    {
        const auto [index, rest] = std::lldiv(frame * rate, wantedRate);
        const auto sample = [this](long long index) { return double(samples[std::size_t(index) % samples.size()]); };
        return std::int16_t(std::lerp(sample(index), sample(index + 1), double(rest) / wantedRate));
    }
};

/// The first channel of a 16-bit WAV file; no samples for anything else.
Loop readWave(const QString &path);

}
