#pragma once

#include "media/Picture.h"
#include "media/sound.h"

#include <cmath>
#include <numbers>

/// Sound and pictures to send through something, and measures for what comes out.
namespace specimen {

/// Syllables of a voice whose pitch wanders, with short pauses. Voices differ by their pitch in Hz.
inline media::Samples speech(int milliseconds, double pitch = 140, int rate = 16000)
{
    constexpr double turn = 2 * std::numbers::pi;
    media::Samples samples(std::size_t(milliseconds) * rate / 1000);
    double phase = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double time = double(i) / rate;
        phase += turn * pitch * (1 + 0.2 * std::sin(turn * 0.7 * time) + 0.1 * std::sin(turn * 2.9 * time)) / rate;
        const double loudness = 0.8 + std::sin(turn * pitch / 45 * time + std::sin(turn * 0.9 * time));
        double sum = 0;
        for (int harmonic = 1; harmonic <= 14; ++harmonic)
            sum += std::sin(harmonic * phase) / harmonic;
        samples[i] = std::int16_t(3000 * std::max(loudness, 0.0) * sum);
    }
    return samples;
}

inline double decibels(media::SampleSpan samples)
{
    double energy = 1e-3;
    for (const double sample : samples)
        energy += sample * sample;
    return 10 * std::log10(energy / std::max<std::size_t>(samples.size(), 1));
}

struct Match {
    int delay = 0;       // in samples
    double likeness = 0; // 1 for the same wave
};

/// Where `said` is found best in `heard`.
inline Match find(media::SampleSpan said, media::SampleSpan heard)
{
    const auto product = [&](const std::int16_t *one, const std::int16_t *other) {
        std::int64_t sum = 0;
        for (std::size_t i = 0; i < said.size(); ++i)
            sum += one[i] * other[i];
        return double(sum);
    };
    Match best;
    const double own = product(said.data(), said.data());
    for (std::size_t at = 0; at + said.size() <= heard.size(); ++at) {
        const std::int16_t *part = heard.data() + at;
        const double likeness = product(said.data(), part) / std::sqrt(own * product(part, part) + 1);
        if (likeness > best.likeness)
            best = {int(at), likeness};
    }
    return best;
}

/// Frame `number` of a film in which waves of light and colour move.
inline media::Picture film(int width, int height, int number = 0)
{
    media::Picture picture(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int colour = y / 2 * picture.chromaStride() + x / 2;
            picture.y()[y * picture.lumaStride() + x] =
                std::uint8_t(60 + 100 * y / height + 40 * std::sin((x + 4 * number) / 9.0) * std::cos(y / 13.0));
            picture.u()[colour] = std::uint8_t(108 + 40 * x / width);
            picture.v()[colour] = std::uint8_t(150 - 40 * y / height);
        }
    return picture;
}

}
