/*
 * Puts a timer into the queue of the thread that schedules it and remembers its place there, so
 * that it can be taken out again. For a due timer the queue calls Expire, which renews or ends it
 * before the function runs. A timer moves to another thread only when it is not scheduled or its
 * old thread has stopped.
 */
#include "classroom/base/TimerWrapper.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"

int CTimerWrapper::Schedule(EngineClock::duration interval, int count, Function function)
{
    // Expire divides by the interval of a timer that repeats, so zero is allowed for a single run
    // only.
    UC_CHECK(interval > EngineClock::duration::zero() || count == 1, UC_ERROR_INVALID_ARGUMENT);
    const auto current = CThreadManager::GetCurrentThread();
    if (!current) {
        UC_LOG(Warn, "CTimerWrapper::Schedule, timerQueue is null! this=" << this);
        return UC_ERROR_NO_TARGET;
    }
    if (scheduled && thread != current && !thread->IsStopped()) {
        UC_LOG(Error, "CTimerWrapper::Schedule, thread not match! open threadid=" << thread.get() << " this=" << this);
        return UC_ERROR_FAILURE;
    }
    if (thread != current)
        thread = current;
    else if (scheduled)
        thread->GetTimerQueue().timers.erase(place);
    this->interval = interval;
    this->count = count;
    this->function = std::move(function);
    CTimerQueue &queue = thread->GetTimerQueue();
    place = queue.Add(queue.GetEarliest() + interval, *this);
    scheduled = true;
    return UC_OK;
}

void CTimerWrapper::Cancel()
{
    if (!scheduled)
        return;
    if (thread->IsCurrent()) {
        thread->GetTimerQueue().timers.erase(place);
    } else {
        // A thread that refuses this has stopped, and runs no more timers.
        thread->GetMsgQueue().Send([this] { Cancel(); });
    }
    scheduled = false;
}

CTimerWrapper::Function CTimerWrapper::Expire(EngineClock::time_point now)
{
    CTimerQueue::Timers &timers = thread->GetTimerQueue().timers;
    auto node = timers.extract(place);
    if (count == 1) {
        Function last = std::move(function);
        scheduled = false; // from here on another thread may destroy the timer
        return last;
    }
    count -= count > 0;
    const auto missed = (now - node.key().expiry) / interval;
    // Keeps to the original rhythm: due at 1000 ms with an interval of 200 and run at 1450, it has
    // missed 2 periods and is next due at 1600.
    node.key().expiry += (missed + 1) * interval;
    node.key().order = --thread->GetTimerQueue().nextOrder;
    place = timers.insert(std::move(node)).position;
    return function;
}
