#include "messaging/store/CPOldDBManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/Cipher.h"
#include "messaging/message/StoredBodies.h"
#include "messaging/store/SqliteDatabase.h"
#include "platform/base/Folders.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

#include <mutex>

namespace CPOldDBManager {
namespace {

QString path() { return folders::documents() + "/chirpa.sqlite"; }

// The file has a table for each entity and a column for each attribute, named like this, and the key "Z_PK".
QByteArray storedName(const QByteArray &name) { return "Z" + name.toUpper(); }

// Versions differ in their attributes: one that is missing is null.
struct Record {
    QString text(const char *attribute) const { return columns.value(storedName(attribute)); }
    qint64 integer(const char *attribute) const { return text(attribute).toLongLong(); }
    QJsonDocument json(const char *attribute) const { return QJsonDocument::fromJson(text(attribute).toUtf8()); }

    QHash<QByteArray, QString> columns;
};

// The file, for one operation.
class OldStore
{
public:
    OldStore()
    {
        if (!existsOldDB())
            return;
        database.emplace(path(), SQLITE_OPEN_READWRITE);
        database->run("SELECT 1 FROM sqlite_master WHERE 0");
        if (const int code = database->errorCode() & 0xff; code == SQLITE_NOTADB || code == SQLITE_CORRUPT) {
            qCCritical(chirpa, "Unresolved error %d, %s", code, qPrintable(database->errorText()));
            database.reset();
            folders::setAside(path() + "-wal");
            folders::setAside(path());
        }
    }

    // Whether all that was asked so far could be read and written.
    bool isSound() const { return !database || database->errorCode() == SQLITE_OK; }

    template <typename... Values>
    QList<Record> fetch(const char *entity, const QByteArray &condition, const Values &...values)
    {
        const QByteArrayList names = columnsOf(entity);
        QList<Record> records;
        if (names.isEmpty())
            return records;
        SqliteRows row = database->rows("SELECT * FROM " + storedName(entity) + " " + condition, values...);
        while (row.next()) {
            Record &record = records.emplaceBack();
            for (int column = 0; column < names.size(); ++column)
                record.columns[names[column]] = row.text(column);
        }
        return records;
    }

    bool remove(const char *entity, const QString &account)
    {
        if (!columnsOf(entity).isEmpty())
            database->run("DELETE FROM " + storedName(entity) + " WHERE ZACCOUNT=?", account);
        return isSound();
    }

    bool removeFile()
    {
        database.reset();
        return QFile::remove(path());
    }

private:
    QByteArrayList columnsOf(const char *entity)
    {
        QByteArrayList names;
        if (!database)
            return names;
        SqliteRows row = database->rows("SELECT name FROM pragma_table_info(?)", QString(storedName(entity)));
        while (row.next())
            names << row.text(0).toUpper().toUtf8();
        return names;
    }

    static inline std::recursive_mutex mutex;
    const std::lock_guard<std::recursive_mutex> turn{mutex};
    std::optional<SqliteDatabase> database;
};

// A record converts to any number of things: to none when it means nothing.
template <typename T>
bool loadAndDelete(const char *entity, const QString &account, const Keeper<T> &keep,
                   const std::function<QList<T>(const Record &, OldStore &)> &convert)
{
    OldStore store;
    QList<T> found;
    for (const Record &record : store.fetch(entity, "WHERE ZACCOUNT=? ORDER BY Z_PK", account))
        found += convert(record, store);
    return store.isSound() && (found.isEmpty() || keep(found)) && store.remove(entity, account);
}

QList<CPBuddy> createBuddyFromObject(const Record &record, OldStore &)
{
    if (record.text("account").isEmpty() || record.text("username").isEmpty())
        return {};
    return {CPBuddy{record.text("username"), CPBuddyFollowState(record.integer("followState")),
                    record.integer("isPendingApproval") != 0}};
}

QList<CPGroupPtr> createGroupFromObject(const Record &record, OldStore &)
{
    const CPGroupPtr group = CPGroup::groupWithId(record.text("groupId"));
    if (!group)
        return {};
    const QVariantMap occupants = record.json("occupants").object().toVariantMap();
    CPGroupInfo info;
    info.groupSubject = record.text("groupSubject");
    info.groupDescription = record.text("groupDescription");
    info.groupSetting = {CPGroupStyle(record.integer("groupStyle")), record.integer("maxUsers")};
    info.owner = occupants["owner"].toStringList().value(0);
    info.admins = occupants["admin"].toStringList();
    info.members = occupants["member"].toStringList();
    info.bans = occupants["outcast"].toStringList();
    group->info = info;
    return {group};
}

QList<CPMessagePtr> createMessageFromObject(const Record &record, OldStore &)
{
    const QJsonDocument bodies = record.json("bodies");
    if (!bodies.isArray()) {
        qCCritical(chirpa, "deserialize array failed.");
        return {};
    }
    const QString account = record.text("account"), from = record.text("from"), to = record.text("to");
    const auto message =
        std::make_shared<CPMessage>(record.text("messageId"), from, to, createMessageBodysFromDicts(bodies.array()));
    message->account = account;
    message->conversationChatter = to == account ? from : to;
    message->isRead = record.integer("isRead") != 0;
    message->timestamp = record.integer("timestamp");
    message->ext = record.json("ext").object();
    message->isAnonymous = record.integer("isAnonymousChat") != 0;
    message->setIsGroup(record.integer("isGroup") != 0);
    message->groupSenderName = record.text("groupSenderName");
    message->deliveryState = CPMessageDeliveryState(record.integer("deliveryState"));
    message->isReadAcked = record.integer("isAcked") != 0;
    message->isDeliveredAcked = record.integer("isDelivered") != 0;
    message->isEncryptedOnServer = record.integer("isEncryptedOnServer") != 0;
    return {message};
}

QList<ConversationRow> createConversationFromObject(const Record &record, OldStore &store)
{
    ConversationRow conversation{record.text("chatter"),
                                 record.integer("isGroup") ? CPConversationType::GroupChat : CPConversationType::Chat};
    conversation.state.enableUnreadMessagesCountEvent = record.integer("enableUnreadMessagesCountEvent") != 0;
    for (const Record &latest : store.fetch("CPMessage", "WHERE Z_PK=?", record.integer("latestMessage")))
        conversation.state.latestMessage = createMessageFromObject(latest, store).value(0);
    return {conversation};
}

template <CPReceiptType type>
QList<CPReceipt> createReceiptFromObject(const Record &record, OldStore &)
{
    CPReceipt receipt;
    receipt.type = type;
    receipt.from = record.text("from");
    receipt.to = record.text("to");
    receipt.chatId = record.text("chatId");
    receipt.timestamp = record.integer("timestamp");
    receipt.isGroup = record.integer("isGroup") != 0;
    return {receipt};
}

QVariantMap information(const char *attribute)
{
    const Record last = OldStore().fetch("CPInfoCenter", "ORDER BY Z_PK DESC LIMIT 1").value(0);
    return QJsonDocument::fromJson(CPAES256Base64Decrypt(last.text(attribute)).toUtf8()).object().toVariantMap();
}

}

bool existsOldDB() { return QFile::exists(path()); }

bool deleteOldDB()
{
    OldStore store;
    for (const char *entity : {"CPBuddy", "CPGroup", "CPConversation", "CPMessage"})
        if (!store.fetch(entity, "LIMIT 1").isEmpty())
            return false;
    return store.isSound() && store.removeFile();
}

bool loadAndDeleteAllBuddysWithAccount(const QString &account, const Keeper<CPBuddy> &keep)
{
    return loadAndDelete<CPBuddy>("CPBuddy", account, keep, createBuddyFromObject);
}

bool loadAndDeleteAllGroupsWithAccount(const QString &account, const Keeper<CPGroupPtr> &keep)
{
    return loadAndDelete<CPGroupPtr>("CPGroup", account, keep, createGroupFromObject);
}

bool loadAndDeleteAllConversationsWithAccount(const QString &account, const Keeper<ConversationRow> &keep)
{
    return loadAndDelete<ConversationRow>("CPConversation", account, keep, createConversationFromObject);
}

bool loadAndDeleteAllMessagesWithAccount(const QString &account, const Keeper<CPMessagePtr> &keep)
{
    return loadAndDelete<CPMessagePtr>("CPMessage", account, keep, createMessageFromObject);
}

bool loadAndDeleteAllReceiptReqsWithAccount(const QString &account, const Keeper<CPReceipt> &keep)
{
    return loadAndDelete<CPReceipt>("CPReceiptReq", account, keep, createReceiptFromObject<CPReceiptType::Request>);
}

bool loadAndDeleteAllReceiptRespsWithAccount(const QString &account, const Keeper<CPReceipt> &keep)
{
    return loadAndDelete<CPReceipt>("CPReceiptResp", account, keep, createReceiptFromObject<CPReceiptType::Response>);
}

bool loadAndDeleteIgnoredGroupIdsWithAccount(const QString &account, const Keeper<QString> &keep)
{
    bool isFirst = true;
    return loadAndDelete<QString>("CPIgnoredGroupIds", account, keep, [&](const Record &record, OldStore &) {
        return std::exchange(isFirst, false) ? record.text("groupIds").split(',', Qt::SkipEmptyParts) : QStringList();
    });
}

bool deleteAllBuddysWithAccount(const QString &account) { return OldStore().remove("CPBuddy", account); }

bool deleteAllGroupsWithAccount(const QString &account) { return OldStore().remove("CPGroup", account); }

bool deleteIgnoredGroupIdsWithAccount(const QString &account)
{
    return OldStore().remove("CPIgnoredGroupIds", account);
}

QVariantMap loadLoginInfo() { return information("loginInfo"); }

QVariantMap loadConfigInfo() { return information("configInfo"); }

}
