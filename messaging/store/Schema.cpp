#include "messaging/store/Schema.h"

#include <algorithm>

namespace schema {
namespace {

constexpr const char *statements[] = {
    "CREATE TABLE IF NOT EXISTS 'Conversation' ('chatter' VARCHAR PRIMARY KEY NOT NULL UNIQUE,"
    " 'isGroupConversation' INTEGER,'enableUnreadMessagesCountEvent' BOOL, 'extention' VARCHAR)",
    "CREATE TABLE IF NOT EXISTS 'MessageV1' ('messageId' VARCHAR NOT NULL UNIQUE, 'conversationChatter' VARCHAR,"
    " 'mfrom' VARCHAR, 'mto' VARCHAR, 'isGroup' INTEGER, 'groupSenderName' VARCHAR, 'requireBeforeSend' INTEGER,"
    " 'requireOnServer' INTEGER, 'deliveryState' INTEGER, 'messageBodies' VARCHAR, 'ext' VARCHAR,"
    " 'mtimestamp' LONG LONG, 'isRead' INTEGER, 'isReadAcked' INTEGER, 'isDeliveredAcked' INTEGER,"
    " 'isAnonymous' INTEGER)",
    "CREATE INDEX IF NOT EXISTS MessageV1_index ON MessageV1 (messageId,conversationChatter,mtimestamp)",
    // A page and the latest message of a conversation are read from the end of the first of these, and its unread
    // messages counted in the second, however many messages the store holds.
    "CREATE INDEX IF NOT EXISTS MessageV1_time ON MessageV1 (conversationChatter,mtimestamp)",
    "CREATE INDEX IF NOT EXISTS MessageV1_unread ON MessageV1 (conversationChatter) WHERE isRead=0",
    "CREATE INDEX IF NOT EXISTS MessageV1_delivering ON MessageV1 (mfrom) WHERE deliveryState=1",
    "CREATE TABLE IF NOT EXISTS 'Group' ('groupId' VARCHAR PRIMARY KEY NOT NULL UNIQUE, 'groupSubject' VARCHAR,"
    " 'groupDescription' VARCHAR, 'groupStyle' INTEGER, 'maxUsersCount' INTEGER, 'owner' VARCHAR, 'admins' VARCHAR,"
    " 'members' VARCHAR, 'outcasts' VARCHAR, 'occupantsMap' VARCHAR)",
    "CREATE TABLE IF NOT EXISTS 'Receipt' ('receiptId' VARCHAR NOT NULL, 'from' VARCHAR, 'to' VARCHAR,"
    " 'timestamp' LONG LONG, 'isGroup' INTEGER, 'isAnonymous' INTEGER, 'type' INTEGER)",
    "CREATE TABLE IF NOT EXISTS 'Profile' ('account' VARCHAR PRIMARY KEY NOT NULL UNIQUE,"
    " 'ignoredGroupIds' VARCHAR, 'blackList' VARCHAR)",
    "CREATE TABLE IF NOT EXISTS 'Buddy' ('username' VARCHAR PRIMARY KEY NOT NULL UNIQUE, 'followState' INTEGER,"
    " 'isPendingApproval' INTEGER)",
    "CREATE TABLE IF NOT EXISTS 'Chatroom' ('chatroomId' VARCHAR PRIMARY KEY NOT NULL UNIQUE,"
    " 'chatroomSubject' VARCHAR, 'chatroomDescription' VARCHAR, 'chatroomStyle' INTEGER, 'maxUsersCount' INTEGER,"
    " 'owner' VARCHAR, 'admins' VARCHAR, 'members' VARCHAR, 'outcasts' VARCHAR, 'occupantsMap' VARCHAR)",
    "CREATE TABLE IF NOT EXISTS 'Robot' ('username' VARCHAR PRIMARY KEY NOT NULL UNIQUE, 'nickname' VARCHAR,"
    " 'activated' INTEGER)",
};

QStringList columnsOf(SqliteDatabase &database, const QString &file, const QString &table)
{
    QStringList names;
    SqliteRows rows = database.rows("SELECT name FROM pragma_table_info(?,?)", table, file);
    while (rows.next())
        names << rows.text(0);
    return names;
}

bool performMigrationIfNecessary(SqliteDatabase &database)
{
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

}

bool createTables(SqliteDatabase &database)
{
    return std::ranges::all_of(statements, [&](const char *statement) { return database.run(statement); })
        && performMigrationIfNecessary(database);
}

bool isReadable(SqliteDatabase &database)
{
    return database.run("SELECT extention,(SELECT messageBodies FROM MessageV1 WHERE conversationChatter=chatter"
                        " ORDER BY mtimestamp DESC LIMIT 1) FROM Conversation");
}

bool copyRows(SqliteDatabase &database, const QString &file, const QString &table, const QString &into)
{
    const QStringList theirs = columnsOf(database, file, table);
    if (theirs.isEmpty())
        return true;
    QStringList names, values;
    for (SqliteRows ours = database.rows("SELECT name,type FROM pragma_table_info(?,'main')", into); ours.next();) {
        names << '"' + ours.text(0) + '"';
        const QString value = theirs.contains(ours.text(0), Qt::CaseInsensitive) ? names.last() : "NULL";
        // A number that is missing reads as 0, so it has to be counted and found as 0.
        values << (ours.text(1) == "VARCHAR" ? value : "IFNULL(" + value + ",0)");
    }
    return database.run(QString("INSERT OR IGNORE INTO main.%1 (%2) SELECT %3 FROM %4.%5 ORDER BY rowid")
                            .arg(into, names.join(','), values.join(','), file, table)
                            .toUtf8());
}

}
