/*
 * Creates the tables of a store and carries older layouts over to the present one. createTables
 * first runs the statements, which leave existing tables as they are, and then the migration,
 * which knows an old layout by a leftover Message table or by the key of Conversation. Nothing
 * here opens a transaction, so the caller has to: if the work stopped just after Conversation was
 * renamed, the next run would create an empty one with the new key and take the migration for
 * done.
 */
#include "messaging/store/Schema.h"

#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/StoredBodies.h"

#include <algorithm>

namespace schema {
namespace {

// Apart from the list because separateConversations creates the table again after renaming the old
// one. The two columns of its key are how the migration tells it from the old table.
constexpr char conversationTable[] =
    "CREATE TABLE IF NOT EXISTS 'Conversation' ('chatter' VARCHAR NOT NULL, 'isGroupConversation' INTEGER NOT NULL,"
    "'enableUnreadMessagesCountEvent' BOOL, 'extention' VARCHAR, PRIMARY KEY (chatter,isGroupConversation))";

// Run in this order at every call, so each must be harmless when repeated, and a table must come
// before its indexes. Text columns must be declared exactly VARCHAR: copyRows takes all others for
// numbers and turns their nulls into 0.
constexpr const char *statements[] = {
    conversationTable,
    "CREATE TABLE IF NOT EXISTS 'MessageV1' ('messageId' VARCHAR NOT NULL UNIQUE, 'conversationChatter' VARCHAR,"
    " 'mfrom' VARCHAR, 'mto' VARCHAR, 'isGroup' INTEGER, 'groupSenderName' VARCHAR, 'requireBeforeSend' INTEGER,"
    " 'requireOnServer' INTEGER, 'deliveryState' INTEGER, 'messageBodies' VARCHAR, 'ext' VARCHAR,"
    " 'mtimestamp' LONG LONG, 'isRead' INTEGER, 'isReadAcked' INTEGER, 'isDeliveredAcked' INTEGER,"
    " 'isAnonymous' INTEGER)",
    "CREATE INDEX IF NOT EXISTS MessageV1_index ON MessageV1 (messageId,conversationChatter,mtimestamp)",
    // A page and the latest message of a conversation are read from the end of the first of these, and its unread
    // messages counted in the second, however many messages the store holds.
    "CREATE INDEX IF NOT EXISTS MessageV1_page ON MessageV1 (conversationChatter,isGroup,mtimestamp)",
    "CREATE INDEX IF NOT EXISTS MessageV1_new ON MessageV1 (conversationChatter,isGroup) WHERE isRead=0",
    "DROP INDEX IF EXISTS MessageV1_time",
    "DROP INDEX IF EXISTS MessageV1_unread",
    "CREATE INDEX IF NOT EXISTS MessageV1_delivering ON MessageV1 (mfrom) WHERE deliveryState=1",
    "CREATE TABLE IF NOT EXISTS 'Group' ('groupId' VARCHAR PRIMARY KEY NOT NULL UNIQUE, 'groupSubject' VARCHAR,"
    " 'groupDescription' VARCHAR, 'groupStyle' INTEGER, 'maxUsersCount' INTEGER, 'owner' VARCHAR, 'admins' VARCHAR,"
    " 'members' VARCHAR, 'outcasts' VARCHAR, 'occupantsMap' VARCHAR)",
    "CREATE TABLE IF NOT EXISTS 'Receipt' ('receiptId' VARCHAR NOT NULL, 'from' VARCHAR, 'to' VARCHAR,"
    " 'timestamp' LONG LONG, 'isGroup' INTEGER, 'isAnonymous' INTEGER, 'type' INTEGER)",
    "CREATE TABLE IF NOT EXISTS 'Asked' ('kind' INTEGER, 'groupId' VARCHAR, 'username' VARCHAR,"
    " PRIMARY KEY (kind,groupId,username))",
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

// Empty when there is no such table, which the callers use as the test for its existence.
QStringList columnsOf(SqliteDatabase &database, const QString &file, const QString &table)
{
    QStringList names;
    SqliteRows rows = database.rows("SELECT name FROM pragma_table_info(?,?)", table, file);
    while (rows.next())
        names << rows.text(0);
    return names;
}

// Moves a file, and the sound that a played voice has left, from one folder of the chats to another.
void move(CPChatFile &file, const QDir &chats, const QString &from, const QString &to)
{
    if (!file.localPath.contains("/chat/" + from + "/"))
        return;
    const QFileInfo info(file.localPath);
    const QDir before(chats.filePath(from)), now(chats.filePath(to));
    // Renaming a file does not create the folder it goes to.
    now.mkpath(".");
    // A failed rename is passed over, as when there is no sound. The path changes below only if
    // the file is gone from the old folder.
    for (const QString &name : {info.fileName(), info.completeBaseName() + ".wav"})
        QFile::rename(before.filePath(name), now.filePath(name));
    // One that is not there may have been moved when the rest could not be written, or is still to come.
    if (!before.exists(info.fileName()))
        file.localPath.replace("/chat/" + from + "/", "/chat/" + to + "/");
}

// Groups and chat rooms had the folder that is a person's alone now.
bool separateFiles(SqliteDatabase &database, const QDir &chats)
{
    // The new texts are collected first and written once the reading has ended, so that no row
    // changes under the open SELECT.
    QList<std::pair<qint64, QString>> moved;
    for (SqliteRows row = database.rows("SELECT rowid,conversationChatter,isGroup,messageBodies FROM MessageV1"
                                        " WHERE isGroup>0 AND messageBodies LIKE '%/messages/%'");
         row.next();) {
        const ConversationId chatter(row.text(1), CPConversationType(row.integer(2)));
        CPMessageBodies bodies = bodiesFromStored(row.text(3));
        for (CPMessageBody &body : bodies)
            for (CPChatFile *file : filesOf(body))
                move(*file, chats, DirectoryUtils::chatFolder(chatter.name), DirectoryUtils::chatFolder(chatter));
        moved.append({row.integer(0), storedBodies(bodies)});
    }
    return std::ranges::all_of(moved, [&](const auto &row) {
        return database.run("UPDATE MessageV1 SET messageBodies=? WHERE rowid=?", row.second, row.first);
    });
}

// A group and a user of one name had one conversation. Now each has its own, with what was said in it.
bool separateConversations(SqliteDatabase &database, const QDir &chats)
{
    // Fewer than two key columns mean the old table. A null isGroup becomes 0 before the pairs are
    // collected, since Conversation does not accept null. If Older holds "team" with 0 and
    // MessageV1 has messages of "team" with 0 and with 1, the first pair is ignored as present and
    // the second becomes a new conversation. Older is dropped last because the INSERT still reads
    // it.
    return database.number("SELECT COUNT(*) FROM pragma_table_info('Conversation') WHERE pk>0") > 1
        || (database.run("ALTER TABLE Conversation RENAME TO Older") && database.run(conversationTable)
            && copyRows(database, "main", "Older", "Conversation")
            && database.run("UPDATE MessageV1 SET isGroup=0 WHERE isGroup IS NULL")
            && database.run("INSERT OR IGNORE INTO Conversation SELECT DISTINCT conversationChatter,isGroup,1,''"
                            " FROM MessageV1 WHERE conversationChatter IN (SELECT chatter FROM Older)")
            && separateFiles(database, chats) && database.run("DROP TABLE Older"));
}

bool performMigrationIfNecessary(SqliteDatabase &database, const QDir &chats)
{
    // The messages of the first versions.
    if (!columnsOf(database, "main", "Message").isEmpty()
        && !(copyRows(database, "main", "Message", "MessageV1") && database.run("DROP TABLE Message")))
        return false;
    // Has to follow the copying above, as missing conversations are derived from the rows of
    // MessageV1.
    if (!separateConversations(database, chats))
        return false;
    return database.number("PRAGMA user_version") == version
        || database.run("PRAGMA user_version=" + QByteArray::number(version));
}

}

bool createTables(SqliteDatabase &database, const QDir &chats)
{
    return std::ranges::all_of(statements, [&](const char *statement) { return database.run(statement); })
        && performMigrationIfNecessary(database, chats);
}

bool isReadable(SqliteDatabase &database)
{
    // run steps through every row and drops it, so damage met on the way gives false. A
    // conversation without messages only yields null.
    return database.run("SELECT extention,(SELECT messageBodies FROM MessageV1 WHERE conversationChatter=chatter"
                        " AND isGroup=isGroupConversation ORDER BY mtimestamp DESC LIMIT 1) FROM Conversation");
}

bool copyRows(SqliteDatabase &database, const QString &file, const QString &table, const QString &into)
{
    const QStringList theirs = columnsOf(database, file, table);
    if (theirs.isEmpty())
        return true;
    QStringList names, values;
    for (SqliteRows ours = database.rows("SELECT name,type FROM pragma_table_info(?,'main')", into); ours.next();) {
        names << '"' + ours.text(0) + '"';
        // SQLite may read an unknown name in double quotes as plain text, so a column that the
        // source lacks is given as NULL. A missing isRead thus becomes IFNULL(NULL,0), while a
        // missing ext stays NULL.
        const QString value = theirs.contains(ours.text(0), Qt::CaseInsensitive) ? names.last() : "NULL";
        // A number that is missing reads as 0, so it has to be counted and found as 0.
        values << (ours.text(1) == "VARCHAR" ? value : "IFNULL(" + value + ",0)");
    }
    // Both lists pair up by position. Ordering by rowid keeps the sequence in which the rows were
    // stored, and of two rows with one key the first stays.
    return database.run(QString("INSERT OR IGNORE INTO main.%1 (%2) SELECT %3 FROM %4.%5 ORDER BY rowid")
                            .arg(into, names.join(','), values.join(','), file, table)
                            .toUtf8());
}

}
