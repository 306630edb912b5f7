/*
 * Collects messages in two lists, ordinary and command, and hands them over from a single-shot
 * timer that starts again after each batch. Work on the lists goes through the queued post(), so
 * it runs in the order of the calls and needs no lock. A phase ends in finish(), either when a
 * period closes with both lists empty or when manualFinishedReceiveOfflineMessage() cuts it short.
 */
#include "messaging/conversation/CPOfflineMessageBuffer.h"

CPOfflineMessageBuffer::CPOfflineMessageBuffer()
{
    period.setSingleShot(true);
    connect(&period, &QTimer::timeout, this, &CPOfflineMessageBuffer::endPeriod);
}

void CPOfflineMessageBuffer::startReceiveOfflineMessage(const CPMessagePtr &message, bool isCmd)
{
    post([=, this] {
        if (status != Receiving) {
            status = Receiving;
            const bool fromChatRoom = message->messageType() == CPMessageType::ChatRoom;
            // This interval holds for the whole phase, since endPeriod() restarts the timer
            // without naming one. With seconds at 3, a phase begun by a chat-room message runs in
            // steps of 1 second, another in steps of 3.
            period.start(std::chrono::seconds(fromChatRoom ? 1 : seconds.load()));
            emit willReceiveOfflineMessages();
        }
        if (isCmd)
            commands << message;
        else
            messages << message;
    });
}

void CPOfflineMessageBuffer::endPeriod()
{
    if (!reportBatch()) {
        finish();
        return;
    }
    period.start();
    emit didUnreadMessagesCountChanged();
}

void CPOfflineMessageBuffer::manualFinishedReceiveOfflineMessage()
{
    post([this] {
        if (status != Receiving)
            return;
        const bool hadSome = reportBatch();
        finish();
        if (hadSome)
            emit didUnreadMessagesCountChanged();
    });
}

void CPOfflineMessageBuffer::didReconnect()
{
    // A phase that is already receiving is left to run to its own end.
    Status found = NotStarted;
    status.compare_exchange_strong(found, Finished);
}

bool CPOfflineMessageBuffer::reportBatch()
{
    // Emptied before the signals go out, so that no message is reported twice.
    const auto batch = std::exchange(messages, {}), commandBatch = std::exchange(commands, {});
    if (!batch.isEmpty())
        emit didReceiveOfflineMessages(batch);
    if (!commandBatch.isEmpty())
        emit didReceiveOfflineCmdMessages(commandBatch);
    return !batch.isEmpty() || !commandBatch.isEmpty();
}

void CPOfflineMessageBuffer::finish()
{
    period.stop();
    status = Finished;
    emit didFinishedReceiveOfflineMessages();
    emit didFinishedReceiveOfflineCmdMessages();
}

void CPOfflineMessageBuffer::clearOfflineMessagesForChatter(const ConversationId &chatter)
{
    post([=, this] {
        for (QList<CPMessagePtr> *list : {&messages, &commands})
            list->removeIf([&](const CPMessagePtr &message) { return message->conversationId() == chatter; });
    });
}

void CPOfflineMessageBuffer::resetOfflineMessageBuffer()
{
    post([this] {
        period.stop();
        status = NotStarted;
        messages.clear();
        commands.clear();
    });
}
