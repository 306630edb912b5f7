#include "classroom/base/TimerQueue.h"

#include "classroom/base/TimerWrapper.h"

#include <algorithm>

using namespace std::chrono_literals;

void CTimerQueue::CheckExpire()
{
    const auto now = GetEarliest();
    lastPass = now;
    while (!timers.empty() && timers.begin()->first.expiry <= now) {
        // The function may cancel, renew or destroy the timer, so it is no longer part of it when it runs.
        const CTimerWrapper::Function due = timers.begin()->second->Expire(now);
        due();
    }
}

EngineClock::duration CTimerQueue::GetIdleTime() const
{
    if (timers.empty())
        return 1h;
    return std::clamp<EngineClock::duration>(timers.begin()->first.expiry - EngineClock::now(), 0s, 1h);
}

EngineClock::time_point CTimerQueue::GetEarliest() const
{
    return std::max(EngineClock::now(), lastPass + EngineClock::duration(1));
}

CTimerQueue::Timers::iterator CTimerQueue::Add(EngineClock::time_point expiry, CTimerWrapper &timer)
{
    return timers.emplace(Place{expiry, --nextOrder}, &timer).first;
}
