#pragma once

#include "classroom/base/EngineClock.h"

#include <atomic>
#include <concepts>
#include <memory>
#include <mutex>
#include <type_traits>
#include <utility>
#include <vector>

class CThreadWrapper;

/// A piece of work on its way to another thread. Whatever it holds is let go there, also when it is dropped unhandled.
class IMsg
{
public:
    virtual ~IMsg() = default;
    virtual int OnMsgHandled() = 0;
};

/// Makes a message of anything that can be called once.
template <std::invocable Work>
[[nodiscard]] std::unique_ptr<IMsg> MakeMsg(Work work)
{
    class CWorkMsg final : public IMsg
    {
    public:
        explicit CWorkMsg(Work &&work) : work(std::move(work)) {}

        int OnMsgHandled() override
        {
            if constexpr (std::is_void_v<std::invoke_result_t<Work &>>) {
                work();
                return 0;
            } else {
                return work();
            }
        }

    private:
        Work work;
    };
    return std::make_unique<CWorkMsg>(std::move(work));
}

/// The work that waits for one thread, in the order in which it came. This is the only way from one thread of the
/// engine to another: thread->GetMsgQueue().Post([=] { ... });
class CMsgQueue
{
public:
    explicit CMsgQueue(CThreadWrapper &owner) : owner(owner) {}

    /// Returns at once. A stopped queue drops the message and answers UC_ERROR_QUEUE_STOPPED.
    int Post(std::unique_ptr<IMsg> msg);
    int Post(std::invocable auto work) { return Post(MakeMsg(std::move(work))); }

    /// Waits until the thread has run the message, and answers its result; on the thread itself it runs at once.
    /// UC_ERROR_WRONG_STATE when the thread ended first. Never send between two threads in both directions.
    int Send(std::unique_ptr<IMsg> msg);
    int Send(std::invocable auto work) { return Send(MakeMsg(std::move(work))); }

    [[nodiscard]] std::size_t GetPendingNum() const;
    [[nodiscard]] bool IsStopped() const;

    // The rest is for the owner.

    /// Runs what waits, but begins nothing new after this time. What is posted meanwhile waits for the next call.
    void ProcessMsgs(EngineClock::duration atMost);
    /// From here on posts wake the owner. False when work waits already.
    bool BeginIdle();
    void EndIdle();
    void Stop();
    void DestroyPendingMsgs();

private:
    CThreadWrapper &owner;

    mutable std::mutex mutex;
    std::vector<std::unique_ptr<IMsg>> pending;
    bool idle = false;
    bool stopped = false;

    /// What the owner has taken, and how much of it is done.
    std::vector<std::unique_ptr<IMsg>> taken;
    std::size_t done = 0;
    std::atomic<std::size_t> left = 0;
    EngineClock::time_point lastWarning;
};
