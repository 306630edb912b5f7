#include "classroom/base/ThreadWrapper.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"

#include <system_error>

using namespace std::chrono_literals;

namespace {

// Work gets so much time before timers, sockets or the host of the main thread have their turn again.
constexpr auto longestPass = 30ms;

} // namespace

CThreadWrapper::CThreadWrapper(ThreadType type)
    : type(type), reactor(type == TT_NETWORK ? std::make_unique<CACEReactor>() : nullptr)
{
}

CThreadWrapper::~CThreadWrapper() = default;

bool CThreadWrapper::IsCurrent() const { return CThreadManager::current == this; }

void CThreadWrapper::Dispose(std::shared_ptr<const void> object)
{
    if (IsCurrent())
        disposed.push_back(std::move(object));
    else
        queue.Post([object = std::move(object)] {});
}

int CThreadWrapper::HeartBeatOnce()
{
    UC_CHECK(type == TT_MAIN && IsCurrent(), UC_ERROR_FAILURE);
    const auto self = shared_from_this(); // some of the work may shut the engine down
    RunOnce();
    return UC_OK;
}

void CThreadWrapper::Stop()
{
    queue.Post([this] { running = false; });
    queue.Stop();
}

int CThreadWrapper::Join()
{
    if (!thread.joinable() || IsCurrent())
        return UC_ERROR_FAILURE;
    thread.join();
    return UC_OK;
}

void CThreadWrapper::Destory()
{
    UC_LOG(Info, "CThreadWrapper::Destory, this=" << this);
    Stop();
    if (Join() == UC_OK)
        CThreadManager::Instance().UnregisterThread(*this);
}

int CThreadWrapper::Start()
{
    UC_CHECK(!reactor || reactor->IsOpen(), UC_ERROR_SYSTEM_CALL);
    try {
        thread = std::thread(&CThreadWrapper::Run, this);
    } catch (const std::system_error &error) {
        UC_LOG(Error,
               "CThreadWrapper::Start, pthread_create() failed! err=" << error.code().value() << " this=" << this);
        return UC_ERROR_SYSTEM_CALL;
    }
    return UC_OK;
}

void CThreadWrapper::Run()
{
    CThreadManager::current = this;
    UC_LOG(Info, "CThreadWrapper::Run, Begin. type=" << type << " this=" << this);
    while (running) {
        RunOnce();
        if (running)
            Sleep();
    }
    End();
    UC_LOG(Info, "CThreadWrapper::Run, End. this=" << this);
}

void CThreadWrapper::RunOnce()
{
    if (!IsStopped())
        timers.CheckExpire();
    queue.ProcessMsgs(longestPass);
    // Letting go of one object may dispose of the next, which then waits for another pass.
    std::exchange(disposed, {}).clear();
}

void CThreadWrapper::Sleep()
{
    const bool idle = queue.BeginIdle() && disposed.empty();
    const EngineClock::duration wait = idle ? timers.GetIdleTime() : 0s;
    if (reactor)
        reactor->HandleEvents(wait);
    else if (wait > 0s) // even a wait for no time costs a turn of the scheduler
        event.Wait(wait);
    queue.EndIdle();
}

void CThreadWrapper::Wake()
{
    if (reactor)
        reactor->Notify();
    else
        event.Signal();
}

// What is left goes here, where it belongs, before the others may think that the thread is gone.
void CThreadWrapper::End()
{
    queue.Stop();
    queue.DestroyPendingMsgs();
    while (!disposed.empty())
        std::exchange(disposed, {}).clear();
    CThreadManager::current = nullptr;
}
