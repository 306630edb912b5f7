#include "tests/classroom/support/Loopback.h"
#include "tests/classroom/support/RecordingSink.h"
#include "tests/classroom/support/pumpUntil.h"

#include "classroom/base/Error.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/tp/TPMgr.h"

using namespace std::chrono_literals;

namespace {

// How a program uses the engine: it pumps the main thread, and may leave at any moment.
[[noreturn]] void consoleProgram()
{
    CThreadManager::Instance().Initialize();
    const auto main = CThreadManager::Instance().GetMainThread();
    const auto worker = CThreadManager::Instance().CreateTaskThread();

    Listener listener;
    RecordingSink link, unanswered;
    const auto connector = CTPMgr::CreateConnector(CONNECTION_TCP);
    connector->AsyncConnect(link, listener.address(), {.timeout = 5s});
    const LoopbackPort deaf(SOCK_DGRAM);
    const auto patient = CTPMgr::CreateConnector(CONNECTION_TP_UDP);
    patient->AsyncConnect(unanswered, deaf.address(), {});

    int ticks = 0, answers = 0;
    CTimerWrapper timer;
    timer.Schedule(50ms, 0, [&] {
        ++ticks;
        worker->GetMsgQueue().Post([&] { main->GetMsgQueue().Post([&] { ++answers; }); });
    });

    if (!pumpUntil([&] { return ticks >= 3 && answers >= 2 && link.transport; }))
        std::exit(EXIT_FAILURE);
    CDataPackage package("last words");
    link.transport->SendData(package);
    std::exit(link.results == std::vector{int(UC_OK)} ? EXIT_SUCCESS : EXIT_FAILURE);
}

} // namespace

TEST(Console, LeavesInGoodOrderWithEverythingInFlight)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(consoleProgram(), testing::ExitedWithCode(EXIT_SUCCESS), "program exit.*begin shut down end");
}
