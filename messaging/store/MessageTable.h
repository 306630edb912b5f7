#pragma once

#include "messaging/message/CPMessage.h"
#include "messaging/message/MessageStore.h"
#include "messaging/store/StoreQueue.h"

#include <QSet>

/// The rows of MessageV1, one for each message of the open account. What takes an account does nothing unless that
/// account's store is open, and no message of another account is written; lists of messages come oldest first.
class MessageTable final : public MessageStore
{
public:
    explicit MessageTable(StoreQueue &queue) : queue(queue) {}

    /// Files the message under the chatter; false when a message with its id is there already.
    bool insertMessage(const CPMessagePtr &message, const QString &chatter, const QString &account);

    /// All of them or none, except that a message which is there already stays as it is. Those without a chatter of
    /// their own are filed under the given one.
    bool insertMessages(const QList<CPMessagePtr> &messages, const QString &chatter, const QString &account);
    bool insertMessages(const QList<CPMessagePtr> &messages, const QString &account);

    /// Writes the whole row again, or for the first time.
    bool replaceMessage(const CPMessagePtr &message, const QString &chatter);
    bool replaceMessages(const QList<CPMessagePtr> &messages);

    bool deleteMessageForID(const QString &id, const QString &account);
    bool deleteMessagesForIDs(const QStringList &ids, const QString &account);
    bool deleteMessages(const QList<CPMessagePtr> &messages);

    /// With the files that came with them.
    bool deleteAllMessagesForChatter(const ConversationId &chatter, const QString &account);

    bool write(CPMessage &message, Field field) override;
    bool updateMessageForID(const QString &id, CPMessageFlag flag, bool on, const QString &account);
    bool updateMessageForIDToNewID(const QString &id, const QString &newID, const QString &account);
    bool updateMessagesForIDs(const QStringList &ids, bool read, const QString &account);
    bool updateAllMessagesForChatter(const ConversationId &chatter, bool read, const QString &account);

    /// Those of the ids that have a row.
    QSet<QString> storedAmong(const QStringList &ids);
    bool contains(const CPMessage &message) { return !storedAmong({message.messageId()}).isEmpty(); }
    /// Those that have none yet, each id once.
    QList<CPMessagePtr> newAmong(const QList<CPMessagePtr> &messages);

    CPMessagePtr fetchMessageForID(const QString &id);
    QList<CPMessagePtr> fetchMessagesForIDs(const QStringList &ids);
    CPMessagePtr fetchLatestMessageForChatter(const ConversationId &chatter, const QString &account);

    /// The newest message that the chatter sent.
    CPMessagePtr fetchLatestReceiveMessageForChatter(const ConversationId &chatter, const QString &account);
    QList<CPMessagePtr> fetchAllMessagesForChatter(const ConversationId &chatter, const QString &account);

    /// The newest messages that are older than the time, at most as many as the limit; the second form only those with
    /// a body of the kind. Commands are not found by kind.
    QList<CPMessagePtr> fetchMessagesForChatter(const ConversationId &chatter, qint64 fromTimestamp, qint64 limit,
                                                const QString &account);
    QList<CPMessagePtr> fetchMessagesForChatter(const ConversationId &chatter, qint64 fromTimestamp, qint64 limit,
                                                CPMessageBodyType kind, const QString &account);

    /// The newest before the given message, with those that are from the same moment and were stored earlier.
    QList<CPMessagePtr> fetchMessagesForChatter(const ConversationId &chatter, const CPMessage &next, qint64 limit,
                                                const QString &account);

    qint64 allMessagesCountForChatter(const ConversationId &chatter);
    qint64 unreadMessagesCountForChatter(const ConversationId &chatter);
    qint64 unreadMessagesCount();

    /// The messages whose text or address contains the criteria, in any letter case; those of every conversation when
    /// there is no chatter. The criteria may be a regular expression. Nothing else waits for a search.
    QList<CPMessagePtr> searchMessagesWithCriteria(const QString &criteria, const ConversationId &chatter = QString());

private:
    StoreQueue &queue;
};
