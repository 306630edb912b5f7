#include "messaging/message/CPMessagePool.h"

#include <QHash>

namespace CPMessagePool {
namespace {

Shared<QHash<QString, CPMessagePtr>> &pool()
{
    static Shared<QHash<QString, CPMessagePtr>> messages;
    return messages;
}

}

void addMessageToPool(const CPMessagePtr &message)
{
    pool().change([&](auto &messages) {
        if (message && !message->messageId().isNull() && !message->isOfAnotherAccount())
            messages.insert(message->messageId(), message);
    });
}

CPMessagePtr messageWithMessageId(const QString &id)
{
    return pool().change([&](const auto &messages) { return messages.value(id); });
}

void removeMessageWithMessageId(const QString &id)
{
    pool().change([&](auto &messages) { messages.remove(id); });
}

QList<CPMessagePtr> handleMessagesFromDB(const QList<CPMessagePtr> &fresh)
{
    return pool().change([&](auto &messages) {
        QList<CPMessagePtr> shown;
        for (const CPMessagePtr &message : fresh) {
            if (message->isOfAnotherAccount()) {
                shown << message;
                continue;
            }
            CPMessagePtr &pooled = messages[message->messageId()];
            if (!pooled)
                pooled = message;
            shown << pooled;
        }
        return shown;
    });
}

CPMessagePtr pooled(const CPMessagePtr &message) { return message ? handleMessagesFromDB({message}).first() : nullptr; }

QList<CPMessagePtr> allCachedMessages() { return pool()().values(); }

void removeAllMessagesForChatter(const ConversationId &chatter)
{
    pool().change([&](auto &messages) {
        messages.removeIf([&](const auto &entry) { return entry.value()->conversationId() == chatter; });
    });
}

void markAllMessagesForChatter(const ConversationId &chatter, bool read)
{
    for (const CPMessagePtr &message : allCachedMessages())
        if (message->conversationId() == chatter)
            message->isRead = read;
}

void clearPool() { pool() = QHash<QString, CPMessagePtr>(); }

}
