#pragma once

#include "messaging/store/ConversationRow.h"

#include <atomic>
#include <mutex>

/// All messages exchanged with one chatter: a user, a group or a chat room. It knows how many are unread and which is
/// the newest, and loads, marks and removes them in the store of the account that it was made for; while that is not
/// signed in those answer false, 0 or nothing. Any thread may call.
class CPConversation
{
public:
    CPConversation(const QString &chatter, CPConversationType type, const CPConversationState &state = {});
    explicit CPConversation(const ConversationRow &row) : CPConversation(row.chatter, row.type, row.state) {}

    /// The chatter is in lower case.
    const ConversationId &conversationId() const { return key; }
    QString chatter() const { return key.name; }
    CPConversationType conversationType() const { return key.type; }
    bool isGroup() const { return key.type != CPMessageType::Chat; }

    qint64 unreadMessagesCount() const { return unread; }
    CPMessagePtr latestMessage() const { return latest(); }

    /// The application's own fields, kept in the store.
    QJsonObject ext() const { return fields(); }
    void setExt(const QJsonObject &ext);

    /// Whether changes of the unread count are told; kept in the store.
    bool enableUnreadMessagesCountEvent() const { return tellsUnread; }
    void setEnableUnreadMessagesCountEvent(bool enable);

    /// The application's own; the engine never looks at it.
    std::atomic<bool> enableReceiveMessage = false;

    CPMessagePtr loadMessageWithId(const QString &id);
    /// In the order of the ids; those that are nowhere are left out.
    QList<CPMessagePtr> loadMessagesWithIds(const QStringList &ids);
    /// Oldest first. Nothing while another such load of this conversation runs.
    QList<CPMessagePtr> loadAllMessages();

    /// A page, oldest first: the newest messages before the time, those before the message with the id, or, without
    /// one, the newest of all.
    QList<CPMessagePtr> loadNumbersOfMessages(qint64 count, qint64 before);
    QList<CPMessagePtr> loadNumbersOfMessages(qint64 count, const QString &beforeId);
    QList<CPMessagePtr> loadNumbersOfMessages(qint64 count, CPMessageBodyType kind, qint64 before);

    /// The newest message that the chatter sent.
    CPMessagePtr latestMessageFromOthers();

    /// Stores a message that belongs to this conversation. With append2Chat it becomes part of what is shown:
    /// pooled, counted and perhaps the latest.
    bool insertMessage(const CPMessagePtr &message, bool append2Chat, bool sendEvent = true);
    bool insertMessages(const QList<CPMessagePtr> &messages, bool append2Chat, bool sendEvent = true);

    bool markAllMessagesAsRead(bool read);
    bool markMessageWithId(const QString &id, bool read);
    bool markMessage(const CPMessage &message, bool read) { return markMessageWithId(message.messageId(), read); }

    /// Ticks a message off, in the store and in memory.
    bool updateMessageWithId(const QString &id, CPMessageFlag flag, bool on);

    /// Removes messages with their files.
    bool removeMessage(const CPMessagePtr &message);
    bool removeMessageWithId(const QString &id);
    int removeMessagesWithIds(const QStringList &ids);
    bool removeAllMessages();

    /// Takes the unread count and the latest message anew from the store.
    void refresh();
    qint64 loadUnreadMessagesCount();

    /// The same under older names.
    CPMessagePtr loadMessage(const QString &id) { return loadMessageWithId(id); }
    QList<CPMessagePtr> loadMessages(const QStringList &ids) { return loadMessagesWithIds(ids); }
    int removeMessages(const QStringList &ids) { return removeMessagesWithIds(ids); }
    bool markMessagesAsRead(bool read) { return markAllMessagesAsRead(read); }

    bool operator==(const CPConversation &other) const { return key == other.key; }

private:
    friend class Conversations;

    /// Empty unless the owner is signed in: a screen may still hold the conversation when the next account is.
    QString account() const;
    QList<CPMessagePtr> show(const QList<CPMessagePtr> &loaded);
    /// Unless a newer one is known.
    void takeAsLatest(const CPMessagePtr &message);
    void append(const CPMessagePtr &message);
    void recount();
    void makeKnown(bool append2Chat);
    void tellUnread() const;

    /// Empty when nobody was signed in; such a conversation goes with whoever is.
    const QString owner;
    const ConversationId key;
    std::atomic<bool> tellsUnread;
    std::atomic<bool> loadsAll = false;
    std::atomic<qint64> unread;
    Shared<QJsonObject> fields;
    Shared<CPMessagePtr> latest;

    /// Held while rows pass between the store and memory, so that the list of conversations, their counts and the pool
    /// cannot drift from the store. One for all, as the store serves one at a time anyway.
    static inline std::recursive_mutex changing;
};

using CPConversationPtr = std::shared_ptr<CPConversation>;
