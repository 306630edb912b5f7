#include "messaging/store/MessageTable.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/message/StoredBodies.h"
#include "messaging/store/BodySearch.h"
#include "messaging/store/MessageRow.h"

namespace {

const QByteArray query = "SELECT " + QByteArray(messagerow::columns) + " FROM MessageV1 ";

const QByteArray ofChatter = "WHERE conversationChatter=?1 AND isGroup=?2";

// Of messages from the same moment the one stored later is the newer.
const QByteArray newestFirst = " ORDER BY mtimestamp DESC, rowid DESC";
const QByteArray oldestFirst = " ORDER BY mtimestamp, rowid";

// The messages that the rest of the statement selects.
template <typename... Values>
QList<CPMessagePtr> fetch(SqliteDatabase &database, const QString &account, const QByteArray &where,
                          const Values &...values)
{
    QList<CPMessagePtr> messages;
    SqliteRows rows = database.rows(query + where, values...);
    while (rows.next())
        messages << messagerow::messageFromResultSet(rows, account);
    return messages;
}

template <typename... Values>
QList<CPMessagePtr> fetch(const StoreQueue::Turn &database, const QByteArray &where, const Values &...values)
{
    return database ? fetch(*database, database.account, where, values...) : QList<CPMessagePtr>();
}

// Whether there is a store, and the messages are its account's.
bool takes(const StoreQueue::Turn &database, const QList<CPMessagePtr> &messages)
{
    const auto isOwn = [&](QString &account) {
        if (account.isEmpty())
            account = database.account;
        return account == database.account;
    };
    return database && !messages.isEmpty()
        && std::ranges::all_of(messages, [&](const CPMessagePtr &message) { return message->account.change(isOwn); });
}

QList<CPMessagePtr> reversed(QList<CPMessagePtr> messages)
{
    std::reverse(messages.begin(), messages.end());
    return messages;
}

bool logged(bool done, const char *what, const SqliteDatabase &database)
{
    if (!done)
        qCWarning(chirpa, "%s -- %s", what, qPrintable(database.errorText()));
    return done;
}

bool insertAll(SqliteDatabase &database, const QList<CPMessagePtr> &messages)
{
    return logged(database.forEach(messages, [&](const auto &it) { return messagerow::insert(database, *it); }),
                  "insert messages to db error", database);
}

// One column of the row with the id.
template <typename Value>
bool update(const StoreQueue::Turn &database, const char *column, const QString &id, const Value &value)
{
    return !id.isEmpty()
        && database.run("UPDATE MessageV1 SET " + QByteArray(column) + "=? WHERE messageId=?", value, id);
}

}

bool MessageTable::insertMessage(const CPMessagePtr &message, const QString &chatter, const QString &account)
{
    if (!message || chatter.isEmpty())
        return false;
    auto database = queue.turn(account);
    if (!takes(database, {message}))
        return false;
    message->conversationChatter = chatter;
    return logged(messagerow::insert(*database, *message), "insert message to db error", *database);
}

bool MessageTable::insertMessages(const QList<CPMessagePtr> &messages, const QString &chatter, const QString &account)
{
    auto database = queue.turn(account);
    if (chatter.isEmpty() || !takes(database, messages))
        return false;
    for (const CPMessagePtr &message : messages)
        if (message->conversationChatter().isEmpty())
            message->conversationChatter = chatter;
    return insertAll(*database, messages);
}

bool MessageTable::insertMessages(const QList<CPMessagePtr> &messages, const QString &account)
{
    auto database = queue.turn(account);
    return takes(database, messages) && insertAll(*database, messages);
}

bool MessageTable::replaceMessage(const CPMessagePtr &message, const QString &chatter)
{
    if (!message || chatter.isEmpty())
        return false;
    auto database = queue.turn();
    if (!takes(database, {message}))
        return false;
    message->conversationChatter = chatter;
    return messagerow::replace(*database, *message);
}

bool MessageTable::replaceMessages(const QList<CPMessagePtr> &messages)
{
    auto database = queue.turn();
    return takes(database, messages)
        && database->forEach(messages, [&](const auto &it) { return messagerow::replace(*database, *it); });
}

bool MessageTable::deleteMessageForID(const QString &id, const QString &account)
{
    return !id.isEmpty() && deleteMessagesForIDs({id}, account);
}

bool MessageTable::deleteMessagesForIDs(const QStringList &ids, const QString &account)
{
    auto database = queue.turn(account);
    return !ids.isEmpty() && database
        && logged(database->run("DELETE FROM MessageV1 WHERE messageId IN " + sqliteList, ids),
                  "delete message for db error", *database);
}

bool MessageTable::deleteMessages(const QList<CPMessagePtr> &messages)
{
    const QString account = queue.loginAccount();
    QStringList ids;
    for (const CPMessagePtr &message : messages)
        if (message->account() == account)
            ids << message->messageId();
    return deleteMessagesForIDs(ids, account);
}

bool MessageTable::deleteAllMessagesForChatter(const ConversationId &chatter, const QString &account)
{
    if (chatter.isEmpty() || !queue.turn(account).run("DELETE FROM MessageV1 " + ofChatter, chatter.name, chatter.type))
        return false;
    DirectoryUtils::emptyChatDirForChatter(chatter, account);
    return true;
}

bool MessageTable::write(CPMessage &message, Field field)
{
    const auto database = queue.turn(message.account());
    const QString id = message.messageId();
    const CPMessageBodies bodies = message.messageBodies();
    const bool written = field == Field::DeliveryState ? update(database, "deliveryState", id, message.deliveryState())
        : field == Field::Ext                          ? update(database, "ext", id, messagerow::extText(message.ext()))
                              : !bodies.isEmpty() && update(database, "messageBodies", id, storedBodies(bodies));
    // A download may end after its message was removed.
    if (written && database->changedRows() > 0)
        CPMessagePool::addMessageToPool(message.weak_from_this().lock());
    return written;
}

bool MessageTable::updateMessageForID(const QString &id, CPMessageFlag flag, bool on, const QString &account)
{
    static constexpr const char *columns[] = {"isRead", "isReadAcked", "isDeliveredAcked"};
    return update(queue.turn(account), columns[int(flag)], id, on);
}

bool MessageTable::updateMessageForIDToNewID(const QString &id, const QString &newID, const QString &account)
{
    return !newID.isEmpty() && update(queue.turn(account), "messageId", id, newID);
}

bool MessageTable::updateMessagesForIDs(const QStringList &ids, bool read, const QString &account)
{
    return !ids.isEmpty()
        && queue.turn(account).run("UPDATE MessageV1 SET isRead=? WHERE messageId IN " + sqliteList, read, ids);
}

bool MessageTable::updateAllMessagesForChatter(const ConversationId &chatter, bool read, const QString &account)
{
    return !chatter.isEmpty()
        && queue.turn(account).run("UPDATE MessageV1 SET isRead=?3 " + ofChatter + " AND isRead<>?3", chatter.name,
                                   chatter.type, read);
}

QSet<QString> MessageTable::storedAmong(const QStringList &ids)
{
    QSet<QString> stored;
    const auto database = queue.turn();
    SqliteRows rows = database.rows("SELECT messageId FROM MessageV1 WHERE messageId IN " + sqliteList, ids);
    while (rows.next())
        stored << rows.text(0);
    return stored;
}

QList<CPMessagePtr> MessageTable::newAmong(const QList<CPMessagePtr> &messages)
{
    QStringList ids;
    for (const CPMessagePtr &message : messages)
        ids << message->messageId();
    QSet<QString> taken = storedAmong(ids);
    QList<CPMessagePtr> fresh;
    for (const CPMessagePtr &message : messages) {
        if (!taken.contains(message->messageId()))
            fresh << message;
        taken << message->messageId();
    }
    return fresh;
}

CPMessagePtr MessageTable::fetchMessageForID(const QString &id)
{
    return fetch(queue.turn(), "WHERE messageId=?", id).value(0);
}

QList<CPMessagePtr> MessageTable::fetchMessagesForIDs(const QStringList &ids)
{
    return fetch(queue.turn(), "WHERE messageId IN " + sqliteList, ids);
}

CPMessagePtr MessageTable::fetchLatestMessageForChatter(const ConversationId &chatter, const QString &account)
{
    return fetch(queue.turn(account), ofChatter + newestFirst + " LIMIT 1", chatter.name, chatter.type).value(0);
}

CPMessagePtr MessageTable::fetchLatestReceiveMessageForChatter(const ConversationId &chatter, const QString &account)
{
    return fetch(queue.turn(account), ofChatter + " AND mfrom=?1" + newestFirst + " LIMIT 1", chatter.name,
                 chatter.type)
        .value(0);
}

QList<CPMessagePtr> MessageTable::fetchAllMessagesForChatter(const ConversationId &chatter, const QString &account)
{
    return fetch(queue.turn(account), ofChatter + oldestFirst, chatter.name, chatter.type);
}

QList<CPMessagePtr> MessageTable::fetchMessagesForChatter(const ConversationId &chatter, qint64 fromTimestamp,
                                                          qint64 limit, const QString &account)
{
    return reversed(fetch(queue.turn(account), ofChatter + " AND mtimestamp<?3" + newestFirst + " LIMIT ?4",
                          chatter.name, chatter.type, fromTimestamp, std::max<qint64>(limit, 0)));
}

QList<CPMessagePtr> MessageTable::fetchMessagesForChatter(const ConversationId &chatter, qint64 fromTimestamp,
                                                          qint64 limit, CPMessageBodyType kind, const QString &account)
{
    if (kind == CPMessageBodyType::Command)
        return {};
    const QString pattern = QString("%\"messageBodyType\":%1%").arg(int(kind));
    return reversed(fetch(queue.turn(account),
                          ofChatter + " AND mtimestamp<?3 AND messageBodies LIKE ?4" + newestFirst + " LIMIT ?5",
                          chatter.name, chatter.type, fromTimestamp, pattern, limit));
}

QList<CPMessagePtr> MessageTable::fetchMessagesForChatter(const ConversationId &chatter, const CPMessage &next,
                                                          qint64 limit, const QString &account)
{
    return reversed(fetch(queue.turn(account),
                          ofChatter
                              + " AND mtimestamp<=?3"
                                " AND (mtimestamp<?3 OR rowid<(SELECT rowid FROM MessageV1 WHERE messageId=?4))"
                              + newestFirst + " LIMIT ?5",
                          chatter.name, chatter.type, next.timestamp(), next.messageId(), std::max<qint64>(limit, 0)));
}

qint64 MessageTable::allMessagesCountForChatter(const ConversationId &chatter)
{
    return queue.turn().number("SELECT COUNT(*) FROM MessageV1 " + ofChatter, chatter.name, chatter.type);
}

qint64 MessageTable::unreadMessagesCountForChatter(const ConversationId &chatter)
{
    return queue.turn().number("SELECT COUNT(*) FROM MessageV1 " + ofChatter + " AND isRead=0", chatter.name,
                               chatter.type);
}

qint64 MessageTable::unreadMessagesCount()
{
    return queue.turn().number("SELECT COUNT(*) FROM MessageV1 WHERE isRead=0");
}

QList<CPMessagePtr> MessageTable::searchMessagesWithCriteria(const QString &criteria, const ConversationId &chatter)
{
    const QString account = queue.loginAccount();
    const QString path = queue.turn(account).path();
    if (path.isEmpty() || criteria.isEmpty())
        return {};

    SqliteDatabase reader(path, SQLITE_OPEN_READONLY);
    const BodySearch search(criteria);
    const QByteArray candidates = "SELECT rowid,messageBodies FROM MessageV1 WHERE messageBodies LIKE ? ESCAPE '\\'";
    // Both statements see the same rows.
    reader.run("BEGIN");
    SqliteRows rows = chatter.isEmpty() ? reader.rows(candidates, search.pattern())
                                        : reader.rows(candidates + " AND conversationChatter=? AND isGroup=?",
                                                      search.pattern(), chatter.name, chatter.type);
    QStringList found;
    while (rows.next())
        if (search.matches(rows.text(1)))
            found << QString::number(rows.integer(0));
    return fetch(reader, account, "WHERE rowid IN " + sqliteList + oldestFirst, found);
}
