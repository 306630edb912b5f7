#include "classroom/base/EventWrapper.h"

#include <utility>

void CEventWrapper::Signal()
{
    const std::lock_guard guard(mutex);
    signalled = true;
    // Under the lock: the waiting side may destroy the event as soon as it has the signal.
    condition.notify_one();
}

void CEventWrapper::Wait()
{
    std::unique_lock lock(mutex);
    condition.wait(lock, [this] { return std::exchange(signalled, false); });
}

bool CEventWrapper::Wait(EngineClock::duration atMost)
{
    std::unique_lock lock(mutex);
    return condition.wait_for(lock, atMost, [this] { return std::exchange(signalled, false); });
}
