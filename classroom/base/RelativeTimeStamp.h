#pragma once

#include <cstdint>

/// The time of the conference in milliseconds, which the server sets and the tick count carries on. Any thread may ask.
class CRelativeTimeStamp
{
public:
    static void SetRootTimestamp(std::uint32_t root);
    [[nodiscard]] static std::uint32_t GetRelativeTimestamp();
};
