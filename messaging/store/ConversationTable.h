#pragma once

#include "messaging/store/ConversationRow.h"
#include "messaging/store/StoreQueue.h"

#include <optional>

/// The rows of Conversation, one for each chatter of the open account. Nothing is done or found unless the store of
/// the given account is open.
class ConversationTable
{
public:
    explicit ConversationTable(StoreQueue &queue) : queue(queue) {}

    /// False when the chatter has a conversation already; that one stays as it is.
    bool insertConversation(const ConversationRow &conversation, const QString &account);
    bool insertConversations(const QList<ConversationRow> &conversations, const QString &account);

    /// With deleteMessages also the messages and the files that came with them.
    bool deleteConversationForChatter(const ConversationId &chatter, bool deleteMessages, const QString &account);
    bool deleteConversationForChatters(const QList<ConversationId> &chatters, bool deleteMessages,
                                       const QString &account);
    bool deleteAllConversationsForAccount(const QString &account, bool deleteMessages);

    bool updateConversationForChatter(const ConversationId &chatter, bool unreadCountEvent, const QString &account);
    bool updateConversationForChatter(const ConversationId &chatter, const QJsonObject &ext, const QString &account);

    /// With their latest messages and unread counts; first the conversations that have messages.
    std::optional<ConversationRow> fetchConversationForChatter(const ConversationId &chatter, const QString &account);
    QList<ConversationRow> fetchAllConversationsForAccount(const QString &account);

private:
    StoreQueue &queue;
};
