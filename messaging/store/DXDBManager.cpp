#include "messaging/store/DXDBManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/store/MessageRow.h"
#include "messaging/store/Schema.h"
#include "platform/base/Folders.h"

#include <QDateTime>
#include <QFile>

namespace {

const CPErrorKind &reasonOf(int sqliteCode)
{
    switch (sqliteCode & 0xff) {
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB: return errors::DatabaseDamaged;
    case SQLITE_READONLY:
    case SQLITE_CANTOPEN:
    case SQLITE_PERM: return errors::DatabaseNotWritable;
    case SQLITE_FULL: return errors::DiskFull;
    default: return errors::OpenDatabaseFailed;
    }
}

// Makes a fresh connection ready for the tables; answers why it could not.
const CPErrorKind *prepare(SqliteDatabase &database, const QString &account)
{
    // Asked first, since even the way of writing is noted in the file.
    if (database.number("PRAGMA user_version") > schema::version)
        return &errors::DatabaseFromNewerVersion;
    // Messages are written one by one, which this way takes a hundredth of the time. A killed process loses none of
    // them; a power cut may cost the last ones, but never the file.
    if (database.run("PRAGMA journal_mode=WAL") && database.run("PRAGMA synchronous=NORMAL")
        && database.transaction([&] { return schema::createTables(database, DirectoryUtils::chatRootPath(account)); })
        && schema::isReadable(database))
        return nullptr;
    return &reasonOf(database.errorCode());
}

// A burst of new messages runs ahead of the clock, so the last run may have used ids that are still to come.
qint64 lastOwnTime(SqliteDatabase &database)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch(), mostAhead = 10 * 60 * 1000;
    return database.number("SELECT MAX(mtimestamp) FROM MessageV1 WHERE messageId BETWEEN ? AND ?"
                           " AND messageId=printf('%x',mtimestamp)",
                           QString::number(now, 16), QString::number(now + mostAhead, 16));
}

// Nobody is sending these any more, and only a message that has failed can be sent again.
bool failDelivering(SqliteDatabase &database, const QString &account, qint64 afterRow = 0)
{
    return database.run("UPDATE MessageV1 SET deliveryState=3 WHERE deliveryState=1 AND mfrom=? AND rowid>?", account,
                        afterRow);
}

void setAside(const QString &path)
{
    // The log first: what is left of it would be written into the next store.
    folders::setAside(path + "-wal");
    folders::setAside(path);
}

}

DXDBManager &DXDBManager::sharedInstance()
{
    static DXDBManager manager;
    return manager;
}

std::optional<CPError> DXDBManager::openChirpaDatabaseWithAccount(const QString &account)
{
    const CPErrorKind *failure =
        account.isEmpty() ? &errors::InvalidUsernameNULL : sharedInstance().open(account.toLower());
    if (!failure)
        return {};
    const CPError error(*failure);
    qCCritical(chirpa, "open database ---%s error::%s", qPrintable(account), qPrintable(error.description));
    return error;
}

const CPErrorKind *DXDBManager::open(const QString &account)
{
    if (account == loginAccount())
        return nullptr;
    closeChirpaDatabase();
    const QString path = DirectoryUtils::storeDir() + "/" + DirectoryUtils::safeName(account) + ".db";
    auto database = std::make_unique<SqliteDatabase>(path);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner);
    const CPErrorKind *failure = prepare(*database, account);
    if (!failure) {
        // What was on its way when the last run was killed is so no longer.
        failDelivering(*database, account);
        CPMessage::continueAfter(lastOwnTime(*database));
        queue.open(std::move(database), account);
        MessageStore::current = &messages;
    } else if (failure == &errors::DatabaseDamaged) {
        database.reset();
        setAside(path);
    }
    return failure;
}

void DXDBManager::closeChirpaDatabase()
{
    sharedInstance().queue.close();
    // What is held of one account must not be found by the next.
    CPMessagePool::clearPool();
    CPGroup::forgetAll();
    emit sharedInstance().didClose();
}

std::optional<CPError> DXDBManager::lastError()
{
    const auto database = queue.turn();
    if (!database || database->errorCode() == SQLITE_OK || database->wasRefused())
        return {};
    // Only at its opening is a damaged store set aside, which that wording promises.
    const CPErrorKind &reason = reasonOf(database->errorCode());
    return &reason == &errors::DatabaseDamaged ? errors::DatabasePartlyDamaged : reason;
}

bool DXDBManager::importBackupDatabase(const QString &path)
{
    const auto database = queue.turn();
    // Attaching a file that is not there would make one.
    if (!database || !QFile::exists(path) || !database->run("ATTACH ? AS backup", path))
        return false;
    const bool done = database->transaction([&] {
        const qint64 lastRow = database->number("SELECT MAX(rowid) FROM main.MessageV1");
        return schema::copyRows(*database, "backup", "Conversation", "Conversation")
            && schema::copyRows(*database, "backup", "MessageV1", "MessageV1")
            && failDelivering(*database, database.account, lastRow);
    });
    database->run("DETACH backup");
    return done;
}

QList<CPMessagePtr> DXDBManager::allMessageForDatabase(const QString &path)
{
    QList<CPMessagePtr> messages;
    SqliteDatabase database(path, SQLITE_OPEN_READONLY);
    SqliteRows row = database.rows("SELECT " + QByteArray(messagerow::columns) + " FROM MessageV1");
    while (row.next())
        messages << messagerow::messageFromResultSet(row, {});
    return messages;
}
