#pragma once

#include "messaging/base/Clock.h"

#include <atomic>
#include <utility>

/// Counts bytes on one thread; any thread may ask for the rate of the last stretch.
class BitrateMeter
{
public:
    void count(std::size_t more) { bytes += more; }

    void endStretch()
    {
        const Clock::Duration now = Clock::now();
        const std::int64_t length = (now - std::exchange(since, now)).count();
        rate = length > 0 ? int(std::int64_t(std::exchange(bytes, 0)) * 8000 / length / 1024) : 0;
    }

    int kilobits() const { return rate; }

private:
    Clock::Duration since = Clock::now();
    std::size_t bytes = 0;
    std::atomic<int> rate = 0;
};
