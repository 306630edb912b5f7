#pragma once

#include "classroom/base/EngineClock.h"

#include <algorithm>
#include <utility>

/// The bits a second of one direction, worked out every five seconds.
class Bandwidth
{
public:
    void Count(std::uint64_t more) { bytes += more; }

    /// Whether there is a new figure.
    bool Calculate(bool force)
    {
        const std::uint32_t elapsed = GetTickCount() - since;
        if (elapsed < (force ? 1 : 5000))
            return false;
        figure = std::uint32_t(std::min<std::uint64_t>(std::exchange(bytes, 0) * 8000 / elapsed, UINT32_MAX));
        since += elapsed;
        return true;
    }

    [[nodiscard]] std::uint32_t Get() const { return figure; }

private:
    std::uint64_t bytes = 0;
    std::uint32_t since = GetTickCount();
    std::uint32_t figure = 0;
};
