#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"

#include "classroom/base/TimerWrapper.h"

using namespace std::chrono_literals;

class TimerTest : public EngineTest
{
protected:
    FakeClock clock;
    int fired = 0;
    CTimerWrapper timer;
};

TEST_F(TimerTest, FiresAsOftenAsAsked)
{
    timer.Schedule(1s, 3, [&] { ++fired; });
    for (int i = 0; i < 5; ++i) {
        clock.advance(1s);
        pump();
        EXPECT_EQ(fired, std::min(i + 1, 3));
        EXPECT_EQ(timer.IsScheduled(), i < 2);
    }
}

TEST_F(TimerTest, LeavesOutMissedPeriods)
{
    timer.Schedule(1s, 0, [&] { ++fired; });
    clock.advance(3500ms);
    pump();
    EXPECT_EQ(fired, 1);
    clock.advance(499ms);
    pump();
    EXPECT_EQ(fired, 1);
    clock.advance(1ms);
    pump();
    EXPECT_EQ(fired, 2);
}

TEST_F(TimerTest, TheNewestOfEqualTimersComesFirst)
{
    std::string order;
    CTimerWrapper other;
    timer.Schedule(1s, 1, [&] { order += "old "; });
    other.Schedule(1s, 1, [&] { order += "new "; });
    clock.advance(1s);
    pump();
    EXPECT_EQ(order, "new old ");
}

TEST_F(TimerTest, TakesADelayOfNothingOnce)
{
    EXPECT_EQ(timer.Schedule(0s, 2, [] {}), UC_ERROR_INVALID_ARGUMENT);
    // One that renews itself does not hold up the thread.
    std::function<void()> renew = [&] {
        ++fired;
        timer.Schedule(0s, 1, renew);
    };
    timer.Schedule(0s, 1, renew);
    pump();
    EXPECT_EQ(fired, 1);
    pump();
    EXPECT_EQ(fired, 2);
}

TEST_F(TimerTest, MayBeCancelledOrDestroyedByAnyTimer)
{
    auto doomed = std::make_unique<CTimerWrapper>();
    doomed->Schedule(1s, 0, [&] { ++fired; });
    timer.Schedule(1s, 0, [&] { doomed.reset(); });
    auto own = std::make_unique<CTimerWrapper>();
    own->Schedule(1s, 0, [&, witness = std::make_shared<int>(5)] {
        own.reset();
        fired += *witness;
    });
    clock.advance(1s);
    pump();
    EXPECT_EQ(fired, 5);
}

TEST_F(TimerTest, BelongsToTheThreadThatScheduledIt)
{
    EXPECT_EQ(timer.Schedule(1h, 1, [] {}), UC_OK);
    const auto task = CThreadManager::Instance().CreateTaskThread();
    EXPECT_EQ(task->GetMsgQueue().Send([&] { return timer.Schedule(1s, 1, [] {}); }), UC_ERROR_FAILURE);
    std::thread([&] { EXPECT_EQ(CTimerWrapper().Schedule(1s, 1, [] {}), UC_ERROR_NO_TARGET); }).join();

    CTimerWrapper elsewhere;
    task->GetMsgQueue().Send([&] { return elsewhere.Schedule(1h, 1, [] {}); });
    elsewhere.Cancel();
    EXPECT_FALSE(elsewhere.IsScheduled());

    // An ended thread holds nobody back.
    task->GetMsgQueue().Send([&] { return elsewhere.Schedule(1h, 1, [] {}); });
    task->Destory();
    EXPECT_EQ(elsewhere.Schedule(1h, 1, [] {}), UC_OK);
}

TEST_F(EngineTest, TimersWakeTheirThreads)
{
    for (const auto &thread :
         {CThreadManager::Instance().CreateTaskThread(), CThreadManager::Instance().GetDefaultNetworkThread()}) {
        CEventWrapper fired;
        CTimerWrapper timer;
        const auto start = EngineClock::now();
        thread->GetMsgQueue().Send([&] { return timer.Schedule(20ms, 1, [&] { fired.Signal(); }); });
        EXPECT_TRUE(fired.Wait(10s));
        EXPECT_GE(EngineClock::now() - start, 20ms);
        thread->GetMsgQueue().Send([] {}); // the callback has returned
    }
}
