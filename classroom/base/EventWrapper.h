#pragma once

#include "classroom/base/EngineClock.h"

#include <condition_variable>
#include <mutex>

/// A signal from one thread to another that is not lost when it comes before the wait. Each signal ends one wait.
class CEventWrapper
{
public:
    void Signal();

    void Wait();
    /// False when the time ran out first.
    bool Wait(EngineClock::duration atMost);

private:
    std::mutex mutex;
    std::condition_variable condition;
    bool signalled = false;
};
