#include "messaging/conversation/CPMessageSendBuffer.h"

void CPMessageSendBuffer::addMessageToBuffer(const CPMessagePtr &message, std::chrono::milliseconds timeOut)
{
    if (!message || message->messageId().isEmpty())
        return;
    std::unique_lock lock(mutex);
    woken.wait_for(lock, timeOut, [this, before = wakes] { return wakes != before; });
}

void CPMessageSendBuffer::sendAllSemaphoreSignal()
{
    {
        const std::lock_guard lock(mutex);
        ++wakes;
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
