/*
 * Wraps one SQLite connection whose statements are prepared once per SQL text and kept until it
 * closes. run binds the values and steps to the end, while rows leaves the stepping to SqliteRows,
 * which resets the statement when it is destroyed. Two readers of the same text at once would
 * therefore share one position. A failed statement leaves a code that later success does not
 * clear.
 */
#include "messaging/store/SqliteDatabase.h"

#include "messaging/base/CPLogServer.h"

#include <QJsonArray>
#include <QJsonDocument>

#include <cerrno>

namespace {

constexpr int busyMilliseconds = 5000;

}

SqliteRows::~SqliteRows() { sqlite3_reset(statement); }

bool SqliteRows::next()
{
    if (!statement)
        return false;
    const int result = sqlite3_step(statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE) {
        database->fail(result);
        qCWarning(chirpa, "read from db error -- %s", sqlite3_errstr(result));
    }
    return result == SQLITE_ROW;
}

QByteArray SqliteRows::utf8(int column) const
{
    // The text must be asked for before its length, since that call may convert the value.
    const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(statement, column));
    return text ? QByteArray::fromRawData(text, sqlite3_column_bytes(statement, column)) : QByteArray();
}

SqliteDatabase::SqliteDatabase(const QString &path, int flags)
{
    code = sqlite3_open_v2(path.toUtf8().constData(), &connection, flags | SQLITE_OPEN_NOMUTEX, nullptr);
    if (code != SQLITE_OK) {
        // The code is to tell why, whatever is asked of the database later.
        sqlite3_close(std::exchange(connection, nullptr));
        return;
    }
    // Extended codes carry the basic one in their low byte: 2067, a broken UNIQUE, gives 19,
    // SQLITE_CONSTRAINT, with & 0xff.
    sqlite3_extended_result_codes(connection, 1);
    sqlite3_busy_timeout(connection, busyMilliseconds);
}

SqliteDatabase::~SqliteDatabase()
{
    // sqlite3_close refuses to close while statements are left.
    for (sqlite3_stmt *statement : std::as_const(statements))
        sqlite3_finalize(statement);
    sqlite3_close(connection);
}

bool SqliteDatabase::copyTo(const QString &path)
{
    const SqliteDatabase copy(path);
    sqlite3_backup *backup =
        connection && copy.connection ? sqlite3_backup_init(copy.connection, "main", connection, "main") : nullptr;
    const bool isWhole = backup && sqlite3_backup_step(backup, -1) == SQLITE_DONE;
    // Finishing a null backup reports success, so isWhole has to be asked as well.
    return sqlite3_backup_finish(backup) == SQLITE_OK && isWhole;
}

QString SqliteDatabase::errorText() const { return QString::fromUtf8(sqlite3_errstr(code)); }

void SqliteDatabase::fail(int result)
{
    // To SQLite a quota, a limit on the size of files and a log index that cannot grow are faults of the disk.
    const int cause = (result & 0xff) == SQLITE_IOERR ? errno : 0;
    code = cause == ENOSPC || cause == EDQUOT || cause == EFBIG ? SQLITE_FULL : result;
}

sqlite3_stmt *SqliteDatabase::prepared(const QByteArray &sql)
{
    if (sqlite3_stmt *kept = statements.value(sql))
        return kept;
    // Leaves the code in place that tells why opening failed.
    if (!connection)
        return nullptr;
    sqlite3_stmt *statement = nullptr;
    const int result =
        sqlite3_prepare_v3(connection, sql.constData(), sql.size(), SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    if (statement)
        statements.insert(sql, statement);
    else
        fail(result);
    return statement;
}

bool SqliteDatabase::finish(sqlite3_stmt *statement)
{
    if (!statement)
        return false;
    int step;
    do {
        step = sqlite3_step(statement);
    } while (step == SQLITE_ROW);
    if (step != SQLITE_DONE)
        fail(step);
    // Needed after success and failure alike, as a statement cannot be bound again until it is
    // reset.
    sqlite3_reset(statement);
    return step == SQLITE_DONE;
}

void SqliteDatabase::rollBack()
{
    // Some failures, as a full disk, end the transaction by themselves.
    const int failure = code;
    // Autocommit is off only while a transaction is open.
    if (!sqlite3_get_autocommit(connection))
        run("ROLLBACK");
    code = failure;
}

void SqliteDatabase::bind(sqlite3_stmt *statement, int place, const QString &text)
{
    // A null text becomes NULL, which a NOT NULL column refuses; an empty one is stored as empty
    // text.
    if (text.isNull())
        sqlite3_bind_null(statement, place);
    else
        bind(statement, place, text.toUtf8());
}

void SqliteDatabase::bind(sqlite3_stmt *statement, int place, const QByteArray &utf8)
{
    // SQLite has to make its own copy, because converted texts are gone before the statement runs.
    sqlite3_bind_text(statement, place, utf8.constData(), utf8.size(), SQLITE_TRANSIENT);
}

void SqliteDatabase::bind(sqlite3_stmt *statement, int place, const QStringList &list)
{
    // The texts a and b are bound as ["a","b"], which json_each in sqliteList takes apart again.
    bind(statement, place, QJsonDocument(QJsonArray::fromStringList(list)).toJson(QJsonDocument::Compact));
}
