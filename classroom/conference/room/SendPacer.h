#pragma once

#include "classroom/base/EngineClock.h"

#include <mutex>

/// Holds back a session's media: three packages in five milliseconds, and no more bytes a second than it is given. Any
/// thread may ask.
class SendPacer
{
public:
    /// UC_ERROR_INSUFFICIENT in a burst, UC_ERROR_FAILURE beyond the budget.
    [[nodiscard]] int Admit(std::uint32_t flags, std::size_t length);
    /// 0 for none.
    void SetBudget(std::uint64_t bytesPerSecond);

private:
    bool IsBurst(std::uint32_t now);
    bool Spend(std::uint32_t now, std::size_t length);

    std::mutex mutex;
    std::uint64_t counted = 0;
    std::uint32_t burstStart = 0;
    std::int64_t budget = 0, left = 0;
    std::uint32_t budgetStart = GetTickCount();
};
