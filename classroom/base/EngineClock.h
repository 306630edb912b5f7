#pragma once

#include <chrono>
#include <cstdint>

/// The clock of every interval, timer and time-out of the engine. It runs evenly, whatever happens to the time of day.
struct EngineClock {
    using duration = std::chrono::steady_clock::duration;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::steady_clock::time_point;
    static constexpr bool is_steady = true;

    [[nodiscard]] static time_point now();
    /// Tests move time by hand with a source of their own; null goes back to the system's.
    static void SetSource(time_point (*source)());
};

/// Milliseconds since the tick base. They wrap after 49 days, so take differences in 32 unsigned bits.
[[nodiscard]] std::uint32_t GetTickCount();
void ResetTickCountBase();
