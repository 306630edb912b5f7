#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/Singleton.h"

#include <algorithm>
#include <numeric>

using namespace std::chrono_literals;

class ThreadTest : public EngineTest
{
protected:
    std::shared_ptr<CThreadWrapper> main = CThreadManager::Instance().GetMainThread();
    std::shared_ptr<CThreadWrapper> task = CThreadManager::Instance().CreateTaskThread();
    std::shared_ptr<CThreadWrapper> network = CThreadManager::Instance().GetDefaultNetworkThread();
};

TEST_F(ThreadTest, RunsWorkInOrderOnItsThread)
{
    for (const auto &thread : {task, network}) {
        std::vector<int> order;
        for (int i = 0; i < 1000; ++i)
            thread->GetMsgQueue().Post([&, i] { order.push_back(thread->IsCurrent() ? i : -1); });
        EXPECT_EQ(thread->GetMsgQueue().Send([] { return 42; }), 42);
        std::vector<int> expected(1000);
        std::iota(expected.begin(), expected.end(), 0);
        EXPECT_EQ(order, expected);
    }
}

TEST_F(ThreadTest, AnswersOnThePumpedThread)
{
    int answer = 0;
    task->GetMsgQueue().Post([&] { main->GetMsgQueue().Post([&] { answer = main->IsCurrent() ? 1 : -1; }); });
    EXPECT_TRUE(pumpUntil([&] { return answer != 0; }));
    EXPECT_EQ(answer, 1);
}

TEST_F(ThreadTest, SendsToItselfWithoutWaiting)
{
    EXPECT_EQ(main->GetMsgQueue().Send([] { return 7; }), 7);
    EXPECT_EQ(main->GetMsgQueue().GetPendingNum(), 0u);
}

TEST_F(ThreadTest, APumpGivesTheThreadBackAfterThirtyMilliseconds)
{
    FakeClock clock;
    int handled = 0;
    for (int i = 0; i < 10; ++i) {
        main->GetMsgQueue().Post([&] {
            ++handled;
            clock.advance(20ms);
        });
    }
    EXPECT_EQ(main->GetMsgQueue().GetPendingNum(), 10u);
    pump();
    EXPECT_EQ(handled, 2);
    EXPECT_EQ(main->GetMsgQueue().GetPendingNum(), 8u);
    EXPECT_TRUE(pumpUntil([&] { return handled == 10; }));
}

TEST_F(ThreadTest, DoesNotSleepOnWorkThatTookTooLong)
{
    FakeClock clock;
    for (const auto &thread : {task, network}) {
        CEventWrapper begin, end;
        thread->GetMsgQueue().Post([&] { begin.Wait(); });
        for (int i = 0; i < 10; ++i)
            thread->GetMsgQueue().Post([&] { clock.advance(20ms); });
        thread->GetMsgQueue().Post([&] { end.Signal(); });
        begin.Signal();
        EXPECT_TRUE(end.Wait(10s));
    }
}

TEST_F(ThreadTest, WorkPostedByWorkWaitsForTheNextPump)
{
    int rounds = 0;
    std::function<void()> again = [&] {
        ++rounds;
        main->GetMsgQueue().Post(again);
    };
    again();
    pump();
    EXPECT_EQ(rounds, 2);
}

TEST_F(ThreadTest, FinishesWhatWaitsAndRefusesTheRest)
{
    std::atomic<int> handled = 0;
    task->GetMsgQueue().Post([] { std::this_thread::sleep_for(10ms); });
    for (int i = 0; i < 50; ++i)
        task->GetMsgQueue().Post([&] { ++handled; });
    task->Destory();
    EXPECT_EQ(handled, 50);

    const auto held = std::make_shared<int>();
    EXPECT_EQ(task->GetMsgQueue().Post([held] {}), UC_ERROR_QUEUE_STOPPED);
    EXPECT_EQ(task->GetMsgQueue().Send([held] {}), UC_ERROR_NOT_AVAILABLE);
    EXPECT_EQ(held.use_count(), 1);
}

TEST_F(ThreadTest, NobodyWaitsForAnEndedThread)
{
    int answer = 0;
    task->GetMsgQueue().Post([&] { answer = main->GetMsgQueue().Send([] { return 1; }); });
    while (main->GetMsgQueue().GetPendingNum() == 0)
        std::this_thread::yield();
    shutDown();
    EXPECT_EQ(answer, UC_ERROR_WRONG_STATE);
    EXPECT_EQ(CThreadManager::GetCurrentThread(), nullptr);
}

TEST_F(ThreadTest, StartsOnceAndAgainAfterShutdown)
{
    EXPECT_EQ(CThreadManager::Instance().Initialize(), UC_ERROR_ALREADY_INITIALIZED);
    shutDown();
    EXPECT_EQ(CThreadManager::Instance().CreateTaskThread(), nullptr);
    EXPECT_EQ(CThreadManager::Instance().Initialize(), UC_OK);
    EXPECT_NE(CThreadManager::Instance().GetMainThread(), main);
}

TEST_F(ThreadTest, SingletonsGoNewestFirst)
{
    static std::string gone;
    gone.clear();
    struct First {
        ~First() { gone += "first "; }
    };
    struct Second {
        ~Second() { gone += "second "; }
    };
    struct Outer {
        Outer() { CSingletonT<Second>::Instance(); }
        ~Outer() { gone += "outer "; }
    };
    CSingletonT<First>::Instance();
    CSingletonT<Outer>::Instance();
    shutDown();
    EXPECT_EQ(gone, "outer second first ");
}

TEST_F(ThreadTest, OneSingletonGoesAloneAndComesBackFresh)
{
    struct Lesson {
        int pages = 0;
    };
    struct Other : Lesson {
    };
    CSingletonT<Lesson>::Instance().pages = CSingletonT<Other>::Instance().pages = 3;
    CSingletonT<Lesson>::Destroy();
    CSingletonT<Lesson>::Destroy();
    EXPECT_EQ(CSingletonT<Lesson>::Instance().pages, 0);
    EXPECT_EQ(CSingletonT<Other>::Instance().pages, 3);
}

namespace {

class Mortal : public CReferenceControlTimerDeleteT<>
{
public:
    explicit Mortal(std::atomic<const char *> &gone) : gone(gone) {}

private:
    ~Mortal() override
    {
        const auto thread = CThreadManager::GetCurrentThread();
        gone = !thread ? "nowhere" : thread->GetType() == TT_MAIN ? "main" : "task";
    }

    std::atomic<const char *> &gone;
};

} // namespace

TEST_F(ThreadTest, ObjectsGoAfterTheCallThatReleasedThem)
{
    std::atomic<const char *> gone = nullptr;
    {
        const CSmartPointer<Mortal> object(new Mortal(gone));
    }
    EXPECT_EQ(gone, nullptr);
    pump();
    EXPECT_STREQ(gone, "main");

    gone = nullptr;
    task->GetMsgQueue().Send([&] { const CSmartPointer<Mortal> object(new Mortal(gone)); });
    task->Destory();
    EXPECT_STREQ(gone, "task");

    // A thread of the host's, such as one of Qt's.
    gone = nullptr;
    std::thread([&] { const CSmartPointer<Mortal> object(new Mortal(gone)); }).join();
    EXPECT_EQ(gone, nullptr);
    pump();
    EXPECT_STREQ(gone, "main");

    gone = nullptr;
    CSmartPointer<Mortal> survivor(new Mortal(gone));
    shutDown();
    survivor.reset();
    EXPECT_STREQ(gone, "nowhere");
}

TEST_F(ThreadTest, AnObjectTakenUpAgainStays)
{
    std::atomic<const char *> gone = nullptr;
    Mortal *const object = new Mortal(gone);
    CSmartPointer<Mortal> holder(object);
    holder.reset();
    holder = object;
    pump();
    EXPECT_EQ(gone, nullptr);
    holder.reset();
    pump();
    EXPECT_STREQ(gone, "main");
}

TEST(ReferenceControl, IgnoresAReleaseTooMany)
{
    struct Object : CReferenceControlT<> {
    } object;
    EXPECT_EQ(object.ReleaseReference(), 0u);
    EXPECT_EQ(object.AddReference(), 1u);
}
