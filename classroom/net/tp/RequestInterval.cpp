#include "classroom/net/tp/RequestInterval.h"

#include "classroom/base/EngineClock.h"
#include "classroom/base/LogWrapper.h"

#include <algorithm>

namespace {

constexpr std::uint32_t shortest = 300;
constexpr std::uint32_t checkPeriod = 5000;

} // namespace

RequestInterval::RequestInterval(std::uint32_t longest)
    : longest(longest), interval(shortest), lastCheck(GetTickCount())
{
}

void RequestInterval::CheckRepeat()
{
    const std::uint32_t sinceCheck = GetTickCount() - lastCheck;
    if (sinceCheck < checkPeriod || arrivals == 0)
        return;
    const auto percent = std::uint32_t(std::uint64_t(repeats) * 100 / arrivals);
    interval = std::clamp(percent == 0 ? interval - 20 : interval + 10 * percent, shortest, longest);
    if (percent > 2)
        UC_LOG(Info,
               "RequestInterval::CheckRepeat,repeats=" << repeats << ", arrivals=" << arrivals << ", nNum=" << percent
                                                       << ", DIFF=" << sinceCheck << ", interval=" << interval);
    lastCheck += sinceCheck;
    arrivals = repeats = 0;
}
