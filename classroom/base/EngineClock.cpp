#include "classroom/base/EngineClock.h"

#include "classroom/base/LogWrapper.h"

#include <atomic>

namespace {

std::atomic<EngineClock::time_point (*)()> clockSource = &std::chrono::steady_clock::now;

std::int64_t milliseconds()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(EngineClock::now().time_since_epoch()).count();
}

std::atomic<std::int64_t> tickBase = milliseconds();

} // namespace

EngineClock::time_point EngineClock::now() { return clockSource.load(std::memory_order_relaxed)(); }

void EngineClock::SetSource(time_point (*source)()) { clockSource = source ? source : &std::chrono::steady_clock::now; }

std::uint32_t GetTickCount() { return std::uint32_t(milliseconds() - tickBase); }

void ResetTickCountBase()
{
    tickBase = milliseconds();
    UC_LOG(Info, "ResetTickCountBase, s_process_tick=" << tickBase.load());
}
