#pragma once

#include "messaging/calls/voice/CallSound.h"

#include <atomic>
#include <cmath>
#include <mutex>
#include <numbers>
#include <thread>
#include <vector>

/// A party's microphone, which hums, and its speaker, which keeps the last fifth of a second.
class ToneSound : public CallSound
{
public:
    explicit ToneSound(double hertz) : hertz(hertz) {}

    Device openMicrophone(Heard heard, Failed failed) override
    {
        if (!hasMicrophone) {
            failed("no microphone");
            return {};
        }
        return run([=, this, at = 0](std::span<std::int16_t> piece) mutable {
            for (std::int16_t &sample : piece)
                sample = std::int16_t(8000 * std::sin(2 * std::numbers::pi * hertz * at++ / rate));
            heard(piece);
        });
    }

    Device openSpeaker(Fill fill, Failed) override
    {
        return run([=, this](std::span<std::int16_t> piece) {
            fill(piece);
            const std::scoped_lock lock(mutex);
            played.insert(played.end(), piece.begin(), piece.end());
            played.erase(played.begin(), played.begin() + std::ssize(piece));
        });
    }

    int delayMs() const override { return 0; }

    std::vector<std::int16_t> heard() const
    {
        const std::scoped_lock lock(mutex);
        return played;
    }

    const double hertz;
    std::atomic<bool> hasMicrophone = true;
    std::atomic<int> openDevices = 0;

private:
    Device run(Fill step)
    {
        return std::make_shared<std::jthread>([=, this](std::stop_token stop) {
            ++openDevices;
            for (auto due = std::chrono::steady_clock::now(); !stop.stop_requested();) {
                std::vector<std::int16_t> piece(rate * pieceMs / 1000);
                step(piece);
                std::this_thread::sleep_until(due += std::chrono::milliseconds(pieceMs));
            }
            --openDevices;
        });
    }

    mutable std::mutex mutex;
    std::vector<std::int16_t> played = std::vector<std::int16_t>(rate / 5);
};
