#include "messaging/conversation/CPOfflineMessageBuffer.h"

CPOfflineMessageBuffer::CPOfflineMessageBuffer()
{
    queue.sync([this] {
        period = std::make_unique<QTimer>();
        period->setSingleShot(true);
        connect(period.get(), &QTimer::timeout, period.get(), [this] { endPeriod(); });
    });
}

CPOfflineMessageBuffer::~CPOfflineMessageBuffer()
{
    queue.sync([this] { period.reset(); });
}

void CPOfflineMessageBuffer::startReceiveOfflineMessage(const CPMessagePtr &message, bool isCmd)
{
    queue.async([=, this] {
        if (status != Receiving) {
            status = Receiving;
            const bool fromChatRoom = message->messageType() == CPMessageType::ChatRoom;
            period->start(std::chrono::seconds(fromChatRoom ? 1 : seconds.load()));
            emit willReceiveOfflineMessages();
        }
        (isCmd ? commands : messages) << message;
    });
}

void CPOfflineMessageBuffer::endPeriod()
{
    if (!reportBatch()) {
        finish();
        return;
    }
    period->start();
    emit didUnreadMessagesCountChanged();
}

void CPOfflineMessageBuffer::manualFinishedReceiveOfflineMessage()
{
    queue.async([this] {
        if (status != Receiving)
            return;
        const bool hadSome = reportBatch();
        finish();
        if (hadSome)
            emit didUnreadMessagesCountChanged();
    });
}

bool CPOfflineMessageBuffer::reportBatch()
{
    const auto batch = std::exchange(messages, {}), commandBatch = std::exchange(commands, {});
    if (!batch.isEmpty())
        emit didReceiveOfflineMessages(batch);
    if (!commandBatch.isEmpty())
        emit didReceiveOfflineCmdMessages(commandBatch);
    return !batch.isEmpty() || !commandBatch.isEmpty();
}

void CPOfflineMessageBuffer::finish()
{
    period->stop();
    status = Finished;
    emit didFinishedReceiveOfflineMessages();
    emit didFinishedReceiveOfflineCmdMessages();
}

void CPOfflineMessageBuffer::clearOfflineMessagesForChatter(const QString &chatter)
{
    queue.async([=, this] {
        for (QList<CPMessagePtr> *list : {&messages, &commands})
            list->removeIf([&](const CPMessagePtr &message) { return message->conversationChatter() == chatter; });
    });
}

void CPOfflineMessageBuffer::resetOfflineMessageBuffer()
{
    queue.async([this] {
        period->stop();
        status = NotStarted;
        messages.clear();
        commands.clear();
    });
}
