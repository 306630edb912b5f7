#include "classroom/base/MsgQueue.h"

#include "classroom/base/Error.h"
#include "classroom/base/EventWrapper.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadWrapper.h"

using namespace std::chrono_literals;

namespace {

// Carries a message whose sender waits. The answer is the sender's once the event is signalled, so that comes last.
class CSendMsg final : public IMsg
{
public:
    struct Answer {
        CEventWrapper event;
        int result = UC_ERROR_WRONG_STATE;
    };

    CSendMsg(std::unique_ptr<IMsg> msg, Answer &answer) : msg(std::move(msg)), answer(answer) {}

    ~CSendMsg() override
    {
        msg.reset();
        answer.event.Signal();
    }

    int OnMsgHandled() override
    {
        answer.result = msg->OnMsgHandled();
        return answer.result;
    }

private:
    std::unique_ptr<IMsg> msg;
    Answer &answer;
};

} // namespace

int CMsgQueue::Post(std::unique_ptr<IMsg> msg)
{
    UC_CHECK(msg, UC_ERROR_INVALID_ARGUMENT);
    std::unique_lock lock(mutex);
    if (stopped) {
        // The message may hold what posts again when it goes.
        lock.unlock();
        UC_LOG(Warn, "CMsgQueue::Post, stopped.");
        return UC_ERROR_QUEUE_STOPPED;
    }
    pending.push_back(std::move(msg));
    const bool asleep = std::exchange(idle, false);
    lock.unlock();
    if (asleep)
        owner.Wake();
    return UC_OK;
}

int CMsgQueue::Send(std::unique_ptr<IMsg> msg)
{
    UC_CHECK(msg, UC_ERROR_INVALID_ARGUMENT);
    if (IsStopped()) {
        UC_LOG(Warn, "CMsgQueue::Send, stopped.");
        return UC_ERROR_NOT_AVAILABLE;
    }
    if (owner.IsCurrent())
        return msg->OnMsgHandled();
    CSendMsg::Answer answer;
    const int posted = Post(std::make_unique<CSendMsg>(std::move(msg), answer));
    answer.event.Wait();
    return posted == UC_OK ? answer.result : posted;
}

std::size_t CMsgQueue::GetPendingNum() const
{
    const std::lock_guard guard(mutex);
    return pending.size() + left;
}

bool CMsgQueue::IsStopped() const
{
    const std::lock_guard guard(mutex);
    return stopped;
}

void CMsgQueue::ProcessMsgs(EngineClock::duration atMost)
{
    const auto start = EngineClock::now();
    if (done == taken.size()) {
        taken.clear();
        done = 0;
        const std::lock_guard guard(mutex);
        taken.swap(pending);
    }
    if (taken.size() > 100 && start > lastWarning + 3s) {
        lastWarning = start;
        UC_LOG(Error, "CMsgQueue::ProcessMsgs, m_pendingCount=" << taken.size() << " this=" << this);
    }
    EngineClock::duration spent = {};
    // By index: a handler may run the queue itself and take from the same list.
    while (done < taken.size() && spent < atMost) {
        const std::unique_ptr<IMsg> msg = std::move(taken[done++]);
        left.store(taken.size() - done, std::memory_order_relaxed);
        msg->OnMsgHandled();
        spent = EngineClock::now() - start;
    }
    if (spent > 1s) {
        UC_LOG(Info,
               "CMsgQueue::ProcessMsgs,spend too many time=" << spent / 1ms << ",msg size=" << taken.size()
                                                             << " this=" << this);
    }
}

bool CMsgQueue::BeginIdle()
{
    const std::lock_guard guard(mutex);
    idle = pending.empty() && done == taken.size();
    return idle;
}

void CMsgQueue::EndIdle()
{
    const std::lock_guard guard(mutex);
    idle = false;
}

void CMsgQueue::Stop()
{
    const std::lock_guard guard(mutex);
    stopped = true;
}

void CMsgQueue::DestroyPendingMsgs()
{
    // Outside the lock, and from the lists first: what a message holds may post again when it goes.
    std::vector<std::unique_ptr<IMsg>> dropped;
    dropped.swap(taken);
    done = left = 0;
    dropped.clear();
    {
        const std::lock_guard guard(mutex);
        dropped.swap(pending);
    }
}
