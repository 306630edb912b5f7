#pragma once

#include "messaging/conversation/CPConversation.h"

#include <QHash>
#include <QObject>

/// The conversations of the signed-in account, one object for each chatter, and what is done with their messages as a
/// whole. Changes with append2Chat reach the conversations in memory and are told; others only the store.
/// Any thread may call.
class Conversations : public QObject
{
    Q_OBJECT

public:
    static Conversations &sharedInstance();

    /// Those in memory, in no order.
    QList<CPConversationPtr> conversations() const { return table().values(); }

    /// Only from memory, and only by the chatter's lower-case name.
    CPConversationPtr conversationForChatter(const ConversationId &chatter) const { return table().value(chatter); }

    /// Makes the conversation when there is none.
    CPConversationPtr conversationForChatter(const QString &chatter, CPConversationType type, bool append2Chat = true);

    /// Takes the place of what is in memory; first the conversations that have messages.
    QList<CPConversationPtr> loadAllConversationsFromDatabaseWithAppend2Chat(bool append2Chat);
    void clear();

    bool insertConversationToDB(const CPConversationPtr &conversation, bool append2Chat);
    /// How many were new.
    int insertConversationsToDB(const QList<CPConversationPtr> &conversations, bool append2Chat);

    bool removeConversationByChatter(const ConversationId &chatter, bool deleteMessages, bool append2Chat = false);
    int removeConversationsByChatters(const QList<ConversationId> &chatters, bool deleteMessages,
                                      bool append2Chat = false);
    bool removeAllConversationsWithDeleteMessages(bool deleteMessages, bool append2Chat = false);
    /// A message that is just coming in keeps it. False when it stays.
    bool removeConversationIfEmpty(const ConversationId &chatter);
    bool removeAllMessagesByChatter(const ConversationId &chatter, bool append2Chat = false);

    /// Files a message under whoever is at its other end.
    bool insertMessageToDB(const CPMessagePtr &message, bool append2Chat = false);
    /// Files each message under its own conversationId; answers how many were taken.
    int insertMessagesToDB(const QList<CPMessagePtr> &messages);
    bool insertMessagesToDB(const QList<CPMessagePtr> &messages, const QString &chatter, bool append2Chat);
    /// Writes the message again in full.
    bool updateMessageToDB(const CPMessagePtr &message);

    /// The one that people hold, from whichever conversation; null when there is none.
    CPMessagePtr loadMessageWithId(const QString &id);
    /// In its row, in the pool and in the object; in none of them when another message has that id. The room's own copy
    /// of a message makes way.
    void changeMessageId(const CPMessagePtr &message, const QString &id);

    qint64 loadTotalUnreadMessagesCountFromDatabase() const;
    qint64 unreadMessagesCountForConversation(const ConversationId &chatter) const;
    /// In every conversation unless one is named.
    QList<CPMessagePtr> searchMessagesWithCriteria(const QString &criteria,
                                                   const ConversationId &chatter = QString()) const;

    /// The state of a message's file, or of the small picture that stands for it. That a download runs is not stored.
    void saveMessageDownloadStatus(const CPMessagePtr &message, bool fullDownload, CPAttachmentDownloadStatus status);

    /// Ends what is on its way when the account is left, and empties the pool.
    void changeAllDeliveringMessageToFailed();

    /// The same under older names.
    CPConversationPtr conversationForChatter(const QString &chatter, bool isGroup)
    {
        return conversationForChatter(chatter, isGroup ? CPConversationType::GroupChat : CPConversationType::Chat);
    }
    auto loadAllConversationsFromDatabase() { return loadAllConversationsFromDatabaseWithAppend2Chat(false); }
    auto loadAllConversations() { return loadAllConversationsFromDatabase(); }
    qint64 totalUnreadMessagesCount() const { return loadTotalUnreadMessagesCountFromDatabase(); }
    bool saveMessage(const CPMessagePtr &message) { return insertMessageToDB(message); }
    int saveMessages(const QList<CPMessagePtr> &messages) { return insertMessagesToDB(messages); }
    bool importMessage(const CPMessagePtr &message, bool append) { return insertMessageToDB(message, append); }

    /// Older callers still ask for these two. Conversations are stored as they change, and only messages are counted.
    int saveAllConversations() { return 0; }
    int unreadConversationsCount() const { return 0; }

signals:
    void didUpdateConversationList(const QList<CPConversationPtr> &conversations);
    void didUnreadMessagesCountChanged();

private:
    Conversations();

    bool remove(const QList<ConversationId> &chatters, bool deleteMessages, bool append2Chat);

    Shared<QHash<ConversationId, CPConversationPtr>> table;
};
