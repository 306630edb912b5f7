#pragma once

#include "classroom/base/EngineClock.h"

#include <cstdint>
#include <map>

class CTimerWrapper;

/// The timers of one thread, the next one first. Only that thread touches them.
class CTimerQueue
{
public:
    /// Runs the timers that are due.
    void CheckExpire();
    /// How long nothing will be due; at most an hour.
    [[nodiscard]] EngineClock::duration GetIdleTime() const;

private:
    friend class CTimerWrapper;

    struct Place {
        EngineClock::time_point expiry;
        std::int64_t order; // falls, so that of equal expiries the newest comes first
        auto operator<=>(const Place &) const = default;
    };
    using Timers = std::map<Place, CTimerWrapper *>;

    /// Never before the next pass, so that timers without delay cannot hold up the thread by renewing each other.
    EngineClock::time_point GetEarliest() const;
    Timers::iterator Add(EngineClock::time_point expiry, CTimerWrapper &timer);

    Timers timers;
    std::int64_t nextOrder = 0;
    EngineClock::time_point lastPass;
};
