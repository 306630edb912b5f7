/*
 * Blocks sending threads until the next wake-up or their timeout. Each wake-up raises a number
 * under the mutex, and a waiting thread goes on once that number differs from the one it saw on
 * entering.
 */
#include "messaging/conversation/CPMessageSendBuffer.h"

#include "messaging/base/Clock.h"

void CPMessageSendBuffer::addMessageToBuffer(const CPMessagePtr &message, std::chrono::milliseconds timeOut,
                                             const std::function<bool()> &hasToWait)
{
    if (!message || message->messageId().isEmpty())
        return;
    std::unique_lock lock(mutex);
    if (hasToWait && !hasToWait())
        return;
    ++waiting;
    // A thread that enters at 7 ignores spurious wake-ups until the number is 8. Only a timeout
    // takes itself off the count, since a wake-up has already set it to 0.
    if (!Clock::waitFor(woken, lock, timeOut, [this, before = wakes] { return wakes != before; }))
        --waiting;
}

int CPMessageSendBuffer::count() const
{
    const std::lock_guard lock(mutex);
    return waiting;
}

void CPMessageSendBuffer::sendAllSemaphoreSignal()
{
    {
        const std::lock_guard lock(mutex);
        ++wakes;
        waiting = 0;
    }
    woken.notify_all();
}

void CPMessageSendBuffer::didConnectionStateChanged(bool isConnected)
{
    if (!isConnected)
        sendAllSemaphoreSignal();
}

void CPMessageSendBuffer::wakeUnless(const std::optional<CPError> &error)
{
    if (!error)
        sendAllSemaphoreSignal();
}
