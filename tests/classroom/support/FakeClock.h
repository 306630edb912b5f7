#pragma once

#include "classroom/base/EngineClock.h"

#include <atomic>

/// Stops the engine's clock for a test, which then moves time by hand.
class FakeClock
{
public:
    FakeClock()
    {
        time = EngineClock::now().time_since_epoch().count();
        EngineClock::SetSource([] { return EngineClock::time_point(EngineClock::duration(time)); });
    }
    ~FakeClock() { EngineClock::SetSource(nullptr); }
    FakeClock(const FakeClock &) = delete;
    FakeClock &operator=(const FakeClock &) = delete;

    void advance(EngineClock::duration by) { time += by.count(); }

private:
    static inline std::atomic<EngineClock::rep> time = 0;
};
