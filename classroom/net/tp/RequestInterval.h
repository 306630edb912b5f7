#pragma once

#include <cstdint>

// How long a receiver waits before it asks for a missing unit again. Units that arrive twice were asked for too early:
// the more of them there are, the longer it waits.
class RequestInterval
{
public:
    explicit RequestInterval(std::uint32_t longest);

    void CountArrival() { ++arrivals; }
    void CountRepeat() { ++repeats; }
    // Draws the conclusions every 5 seconds.
    void CheckRepeat();

    [[nodiscard]] std::uint32_t milliseconds() const { return interval; }

private:
    const std::uint32_t longest;
    std::uint32_t interval;
    std::uint32_t lastCheck;
    std::uint32_t arrivals = 0;
    std::uint32_t repeats = 0;
};
