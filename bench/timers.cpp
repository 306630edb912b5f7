// Ten thousand timers of one thread: what adding, firing and cancelling one costs must not grow with their number.

#include "bench/compare.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/base/TimerWrapper.h"

#include <cstdlib>
#include <vector>

using namespace std::chrono_literals;

namespace {

// Nanoseconds for each of so many timers that are added in no order, fire once and are then cancelled.
double costOfOne(std::size_t count)
{
    const auto main = CThreadManager::Instance().GetMainThread();
    std::vector<CTimerWrapper> timers(count);
    std::size_t fired = 0;
    const double spent = seconds([&] {
        for (CTimerWrapper &timer : timers) {
            timer.Schedule(std::chrono::nanoseconds(1 + std::rand() % 1000), 0, [&] { ++fired; });
        }
        while (fired < count) {
            main->HeartBeatOnce();
        }
        for (CTimerWrapper &timer : timers) {
            timer.Cancel();
        }
    });
    return spent / double(count) * 1e9;
}

} // namespace

int main()
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    CThreadManager::Instance().Initialize();
    costOfOne(10'000);
    const double few = costOfOne(100), many = costOfOne(10'000), masses = costOfOne(100'000);
    std::printf("one of 100 timers %.0f ns, of 10,000 %.0f ns, of 100,000 %.0f ns: %.1f and %.1f times the first\n",
                few, many, masses, many / few, masses / few);
    CThreadManager::Instance().Shutdown();
}
