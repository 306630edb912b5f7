#pragma once

#include <cstdint>
#include <string>

/// Counts frames and logs their number once a period. For one thread.
class CFrameStatistics
{
public:
    void Start(std::string_view name, std::uint32_t periodMs);
    /// Does nothing before Start.
    void Count();

private:
    std::string name;
    std::uint32_t period = 0;
    std::uint32_t started = 0;
    std::uint32_t reported = 0;
    std::uint32_t frames = 0;
};
