#include "messaging/store/ConversationTable.h"

#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/store/MessageRow.h"

namespace {

const QByteArray ofChatter = " WHERE chatter=? AND isGroupConversation=?";
const QByteArray itsMessages = " FROM MessageV1 WHERE conversationChatter=chatter AND isGroup=isGroupConversation";

// Each conversation with its newest message, which both come from an index that ends with the time.
const QByteArray query = "SELECT chatter,isGroupConversation,enableUnreadMessagesCountEvent,extention,"
                         "(SELECT COUNT(*)"
    + itsMessages + " AND isRead=0)," + messagerow::columns
    + " FROM Conversation LEFT JOIN MessageV1 ON MessageV1.rowid=(SELECT rowid" + itsMessages
    + " ORDER BY mtimestamp DESC, rowid DESC LIMIT 1)";
constexpr int messageColumn = 5;

ConversationRow conversationFromResultSet(const SqliteRows &row, const QString &account)
{
    CPConversationState state;
    state.enableUnreadMessagesCountEvent = row.boolean(2);
    state.ext = messagerow::extFromText(row.utf8(3));
    state.unreadMessagesCount = row.integer(4);
    if (!row.isNull(messageColumn))
        state.latestMessage = CPMessagePool::pooled(messagerow::messageFromResultSet(row, account, messageColumn));
    return {row.text(0), CPMessageType(row.integer(1)), state};
}

bool insert(SqliteDatabase &database, const ConversationRow &conversation)
{
    return database.run("INSERT INTO Conversation"
                        " (chatter,isGroupConversation,enableUnreadMessagesCountEvent,extention) VALUES (?,?,?,?)",
                        conversation.chatter, conversation.type, conversation.state.enableUnreadMessagesCountEvent,
                        messagerow::extText(conversation.state.ext));
}

bool remove(SqliteDatabase &database, const ConversationId &chatter, bool deleteMessages)
{
    return database.run("DELETE FROM Conversation" + ofChatter, chatter.name, chatter.type)
        && (!deleteMessages
            || database.run("DELETE FROM MessageV1 WHERE conversationChatter=? AND isGroup=?", chatter.name,
                            chatter.type));
}

}

bool ConversationTable::insertConversation(const ConversationRow &conversation, const QString &account)
{
    const auto database = queue.turn(account);
    return database && insert(*database, conversation);
}

bool ConversationTable::insertConversations(const QList<ConversationRow> &conversations, const QString &account)
{
    const auto database = queue.turn(account);
    return !conversations.isEmpty() && database
        && database->forEach(conversations, [&](const auto &it) { return insert(*database, it); });
}

bool ConversationTable::deleteConversationForChatter(const ConversationId &chatter, bool deleteMessages,
                                                     const QString &account)
{
    return !chatter.isEmpty() && deleteConversationForChatters({chatter}, deleteMessages, account);
}

bool ConversationTable::deleteConversationForChatters(const QList<ConversationId> &chatters, bool deleteMessages,
                                                      const QString &account)
{
    if (const auto database = queue.turn(account); chatters.isEmpty() || !database
        || !database->forEach(chatters, [&](const auto &it) { return remove(*database, it, deleteMessages); }))
        return false;
    for (const ConversationId &chatter : chatters)
        if (deleteMessages && !chatter.isEmpty())
            DirectoryUtils::emptyChatDirForChatter(chatter, account);
    return true;
}

bool ConversationTable::deleteAllConversationsForAccount(const QString &account, bool deleteMessages)
{
    if (const auto database = queue.turn(account); !database || !database->transaction([&] {
            return database->run("DELETE FROM Conversation")
                && (!deleteMessages || database->run("DELETE FROM MessageV1"));
        }))
        return false;
    if (deleteMessages)
        DirectoryUtils::removeChatRootDir(account);
    return true;
}

bool ConversationTable::updateConversationForChatter(const ConversationId &chatter, bool unreadCountEvent,
                                                     const QString &account)
{
    return !chatter.isEmpty()
        && queue.turn(account).run("UPDATE Conversation SET enableUnreadMessagesCountEvent=?" + ofChatter,
                                   unreadCountEvent, chatter.name, chatter.type);
}

bool ConversationTable::updateConversationForChatter(const ConversationId &chatter, const QJsonObject &ext,
                                                     const QString &account)
{
    return !chatter.isEmpty()
        && queue.turn(account).run("UPDATE Conversation SET extention=?" + ofChatter, messagerow::extText(ext),
                                   chatter.name, chatter.type);
}

std::optional<ConversationRow> ConversationTable::fetchConversationForChatter(const ConversationId &chatter,
                                                                              const QString &account)
{
    const auto database = queue.turn(account);
    SqliteRows row = database.rows(query + ofChatter, chatter.name, chatter.type);
    return row.next() ? std::optional(conversationFromResultSet(row, account)) : std::nullopt;
}

QList<ConversationRow> ConversationTable::fetchAllConversationsForAccount(const QString &account)
{
    QList<ConversationRow> conversations;
    const auto database = queue.turn(account);
    SqliteRows row = database.rows(query + " ORDER BY messageId IS NULL");
    while (row.next())
        conversations << conversationFromResultSet(row, account);
    return conversations;
}
