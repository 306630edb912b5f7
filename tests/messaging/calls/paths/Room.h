#pragma once

#include "messaging/calls/voice/CallSound.h"

#include <cmath>
#include <complex>
#include <mutex>
#include <numbers>
#include <vector>

/// A microphone that hears a tone and a speaker whose sound is kept. Nothing moves but by tick().
class Room : public CallSound
{
public:
    static constexpr std::size_t pieceSize = rate * pieceMs / 1000;

    explicit Room(double hertz) : hertz(hertz) {}

    Device openMicrophone(Heard it, Failed failed) override { return open(heard, it, failed); }
    Device openSpeaker(Fill it, Failed failed) override { return open(fill, it, failed); }
    int delayMs() const override { return 0; }

    /// Ten milliseconds pass.
    void tick()
    {
        const std::scoped_lock lock(mutex);
        std::vector<std::int16_t> piece(pieceSize);
        if (fill) {
            fill(piece);
            played.insert(played.end(), piece.begin(), piece.end());
        }
        for (std::int16_t &sample : piece) {
            const double tone = loudness * std::sin(2 * std::numbers::pi * hertz * double(time) / rate);
            sample = std::int16_t(echo * sample + (time < speech.size() ? speech[time] : tone));
            ++time;
        }
        if (heard)
            heard(piece);
    }

    /// How strong a tone was in each of the last pieces of 20 ms.
    std::vector<double> strengths(double tone, std::size_t count) const
    {
        std::vector<double> all(count);
        const std::size_t stretch = 2 * pieceSize;
        for (std::size_t index = 0; index < count && played.size() >= count * stretch; ++index) {
            const auto samples = std::span(played).last((count - index) * stretch).first(stretch);
            std::complex<double> sum;
            for (double at = 0; const std::int16_t sample : samples)
                sum += std::polar(1.0, 2 * std::numbers::pi * tone * at++ / rate) * double(sample);
            all[index] = 2 * std::abs(sum) / stretch;
        }
        return all;
    }

    bool hears(const Room &other) const { return std::ranges::min(strengths(other.hertz, 5)) > 1000; }
    bool isSilent(const Room &other) const { return std::ranges::max(strengths(other.hertz, 5)) < 50; }

    void forgetPlayed() { played = std::vector<std::int16_t>(); }

    const double hertz;
    double loudness = 6000;
    std::vector<std::int16_t> speech; // heard before the tone
    double echo = 0;                  // how much of the speaker reaches the microphone
    std::vector<std::int16_t> played;
    bool hasDevices = true;
    std::atomic<int> openDevices = 0;

private:
    template <typename Callback>
    Device open(Callback &place, const Callback &callback, const Failed &failed)
    {
        if (!hasDevices) {
            failed("unplugged");
            return {};
        }
        const std::scoped_lock lock(mutex);
        place = callback;
        ++openDevices;
        return {&place, [this](Callback *closed) {
                    const std::scoped_lock lock(mutex);
                    *closed = {};
                    --openDevices;
                }};
    }

    std::mutex mutex;
    Heard heard;
    Fill fill;
    std::size_t time = 0;
};
