#include "messaging/store/Schema.h"

namespace schema {
namespace {

constexpr const char *statements[] = {
    R"(CREATE TABLE IF NOT EXISTS 'Conversation' ('chatter' VARCHAR PRIMARY KEY NOT NULL UNIQUE,
        'isGroupConversation' INTEGER, 'enableUnreadMessagesCountEvent' BOOL, 'extention' VARCHAR))",
    R"(CREATE TABLE IF NOT EXISTS 'MessageV1' ('messageId' VARCHAR NOT NULL UNIQUE, 'conversationChatter' VARCHAR,
        'mfrom' VARCHAR, 'mto' VARCHAR, 'isGroup' INTEGER, 'groupSenderName' VARCHAR, 'requireBeforeSend' INTEGER,
        'requireOnServer' INTEGER, 'deliveryState' INTEGER, 'messageBodies' VARCHAR, 'ext' VARCHAR,
        'mtimestamp' LONG LONG, 'isRead' INTEGER, 'isReadAcked' INTEGER, 'isDeliveredAcked' INTEGER,
        'isAnonymous' INTEGER))",
    "CREATE INDEX IF NOT EXISTS MessageV1_index ON MessageV1 (messageId,conversationChatter,mtimestamp)",
    // A page and the latest message of a conversation are read from the end of the first of these, and its unread
    // messages counted in the second, however many messages the store holds.
    "CREATE INDEX IF NOT EXISTS MessageV1_time ON MessageV1 (conversationChatter,mtimestamp)",
    "CREATE INDEX IF NOT EXISTS MessageV1_unread ON MessageV1 (conversationChatter) WHERE isRead=0",
    R"(CREATE TABLE IF NOT EXISTS 'Group' ('groupId' VARCHAR PRIMARY KEY NOT NULL UNIQUE, 'groupSubject' VARCHAR,
        'groupDescription' VARCHAR, 'groupStyle' INTEGER, 'maxUsersCount' INTEGER, 'owner' VARCHAR, 'admins' VARCHAR,
        'members' VARCHAR, 'outcasts' VARCHAR, 'occupantsMap' VARCHAR))",
    R"(CREATE TABLE IF NOT EXISTS 'Receipt' ('receiptId' VARCHAR NOT NULL, 'from' VARCHAR, 'to' VARCHAR,
        'timestamp' LONG LONG, 'isGroup' INTEGER, 'isAnonymous' INTEGER, 'type' INTEGER))",
    R"(CREATE TABLE IF NOT EXISTS 'Profile' ('account' VARCHAR PRIMARY KEY NOT NULL UNIQUE,
        'ignoredGroupIds' VARCHAR, 'blackList' VARCHAR))",
    R"(CREATE TABLE IF NOT EXISTS 'Buddy' ('username' VARCHAR PRIMARY KEY NOT NULL UNIQUE, 'followState' INTEGER,
        'isPendingApproval' INTEGER))",
    R"(CREATE TABLE IF NOT EXISTS 'Chatroom' ('chatroomId' VARCHAR PRIMARY KEY NOT NULL UNIQUE,
        'chatroomSubject' VARCHAR, 'chatroomDescription' VARCHAR, 'chatroomStyle' INTEGER, 'maxUsersCount' INTEGER,
        'owner' VARCHAR, 'admins' VARCHAR, 'members' VARCHAR, 'outcasts' VARCHAR, 'occupantsMap' VARCHAR))",
    R"(CREATE TABLE IF NOT EXISTS 'Robot' ('username' VARCHAR PRIMARY KEY NOT NULL UNIQUE, 'nickname' VARCHAR,
        'activated' INTEGER))",
};

QStringList columnsOf(SqliteDatabase &database, const QString &file, const QString &table)
{
    QStringList names;
    SqliteRows rows = database.rows("SELECT name FROM pragma_table_info(?,?)", table, file);
    while (rows.next())
        names << rows.text(0);
    return names;
}

}

bool create(SqliteDatabase &database)
{
    for (const char *statement : statements) {
        if (!database.run(statement))
            return false;
    }
    if (!columnsOf(database, "main", "Conversation").contains("extention")
        && !database.run("ALTER TABLE Conversation ADD extention VARCHAR DEFAULT ''"))
        return false;

    // The messages of the first versions.
    if (!columnsOf(database, "main", "Message").isEmpty()
        && !(copyRows(database, "main", "Message", "MessageV1") && database.run("DROP TABLE Message")))
        return false;
    return database.number("PRAGMA user_version") == version
        || database.run("PRAGMA user_version=" + QByteArray::number(version));
}

bool isReadable(SqliteDatabase &database)
{
    return database.run("SELECT extention,(SELECT messageBodies FROM MessageV1 WHERE conversationChatter=chatter"
                        " ORDER BY mtimestamp DESC LIMIT 1) FROM Conversation");
}

bool copyRows(SqliteDatabase &database, const QString &file, const QString &table, const QString &into)
{
    const QStringList theirs = columnsOf(database, file, table);
    QStringList common = columnsOf(database, "main", into);
    common.removeIf([&](const QString &column) { return !theirs.contains(column, Qt::CaseInsensitive); });
    if (common.isEmpty())
        return true;
    const QString columns = "\"" + common.join("\",\"") + "\"";
    return database.run(QString("INSERT OR IGNORE INTO main.%1 (%2) SELECT %2 FROM %3.%4 ORDER BY rowid")
                            .arg(into, columns, file, table)
                            .toUtf8());
}

}
