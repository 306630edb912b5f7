#pragma once

#include "classroom/base/TimerQueue.h"

#include <atomic>
#include <functional>
#include <memory>

class CThreadWrapper;

/// One timer, which runs a function on the thread that scheduled it. It is cancelled when it is destroyed.
class CTimerWrapper
{
public:
    using Function = std::function<void()>;

    CTimerWrapper() = default;
    ~CTimerWrapper() { Cancel(); }
    CTimerWrapper(const CTimerWrapper &) = delete;
    CTimerWrapper &operator=(const CTimerWrapper &) = delete;

    /// Runs the function `count` times, 0 for until it is cancelled, and forgets what was scheduled before. Periods
    /// that passed while the thread was busy are left out. UC_ERROR_NO_TARGET on a thread that is none of the engine's,
    /// UC_ERROR_FAILURE while it is scheduled on another one.
    int Schedule(EngineClock::duration interval, int count, Function function);
    /// From another thread this waits until the timer's own thread has taken it out.
    void Cancel();
    [[nodiscard]] bool IsScheduled() const { return scheduled; }

private:
    friend class CTimerQueue;

    /// The thread's queue has taken the timer out because it is due.
    Function Expire(EngineClock::time_point now);

    /// The last to schedule it. It stays when the timer runs out: another thread may be about to cancel just then.
    std::shared_ptr<CThreadWrapper> thread;
    std::atomic<bool> scheduled = false;
    CTimerQueue::Timers::iterator place;
    EngineClock::duration interval = {};
    int count = 0;
    Function function;
};
