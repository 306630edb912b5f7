#pragma once

#include "service/classroom/ClassroomServer.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"

/// The engine and the local classroom server, under a clock that stands still.
class ServerTest : public EngineTest
{
protected:
    /// Pumps until the main thread's next timer is that far away, and lets that time pass.
    [[nodiscard]] bool waitsFor(EngineClock::duration pause)
    {
        CTimerQueue &timers = CThreadManager::Instance().GetMainThread()->GetTimerQueue();
        if (!pumpUntil([&] { return std::chrono::floor<std::chrono::milliseconds>(timers.GetIdleTime()) == pause; }))
            return false;
        clock.advance(timers.GetIdleTime());
        pump();
        return true;
    }

    void answerWith(const std::string &path, const std::string &body, int status = 200)
    {
        server.serve(path, [=](const auto &) { return service::classroom::WebAnswer{body, status}; });
    }

    FakeClock clock;
    ClassroomServer server;
};
