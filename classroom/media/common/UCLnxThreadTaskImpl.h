#pragma once

#include "classroom/base/EventWrapper.h"

#include <atomic>
#include <functional>
#include <thread>

/// One round of a worker's owner. It answers how long to rest: never less than 5 ms.
using CUcAVThreadSink = std::function<std::chrono::microseconds()>;

/// A thread that runs its owner's tick again and again, from its construction to its destruction. The tick must not
/// destroy it.
class CUCLnxThreadTaskImpl
{
public:
    static constexpr std::chrono::milliseconds shortestRest{5};
    /// For a tick that will be woken when there is work.
    static constexpr std::chrono::milliseconds untilWoken{60'000};

    explicit CUCLnxThreadTaskImpl(CUcAVThreadSink tick);
    ~CUCLnxThreadTaskImpl();

    /// Ends the present rest, or the next one.
    void Wake() { event.Signal(); }

private:
    std::atomic<bool> running = true;
    CEventWrapper event;
    std::thread thread;
};
