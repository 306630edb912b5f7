#pragma once

#include <QHash>
#include <QStringList>

#include <sqlite3.h>

#include <tuple>

/// What one column holds, besides text and bytes.
template <typename T>
concept SqliteNumber = std::is_integral_v<T> || std::is_enum_v<T>;

/// Stands in a statement where a list of texts is bound as one value: "WHERE name IN " + sqliteList.
inline const QByteArray sqliteList = "(SELECT value FROM json_each(?))";

class SqliteDatabase;

/// The rows that a statement yields, one at a time. Columns count from 0; one that is missing or null reads as
/// null text or 0.
class SqliteRows
{
public:
    SqliteRows(SqliteDatabase *database, sqlite3_stmt *statement) : database(database), statement(statement) {}
    SqliteRows(SqliteRows &&other) : database(other.database), statement(std::exchange(other.statement, nullptr)) {}
    ~SqliteRows();

    bool next();

    QString text(int column) const { return QString::fromUtf8(utf8(column)); }
    /// The bytes themselves, good until the next row.
    QByteArray utf8(int column) const;
    qint64 integer(int column) const { return sqlite3_column_int64(statement, column); }
    bool boolean(int column) const { return integer(column) != 0; }
    bool isNull(int column) const { return sqlite3_column_type(statement, column) == SQLITE_NULL; }

    /// Fills the fields from the columns, which are in the same order.
    template <typename... Fields>
    void read(std::tuple<Fields &...> fields) const
    {
        int column = 0;
        std::apply([&](auto &...field) { (read(column++, field), ...); }, fields);
    }

private:
    void read(int column, QString &field) const { field = text(column); }
    void read(int column, SqliteNumber auto &field) const
    {
        field = std::remove_reference_t<decltype(field)>(integer(column));
    }

    SqliteDatabase *database;
    sqlite3_stmt *statement;
};

/// One connection to a SQLite file. Statements are prepared once and kept; values are bound, never written into them.
/// Used by one thread at a time.
class SqliteDatabase
{
public:
    explicit SqliteDatabase(const QString &path, int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    ~SqliteDatabase();
    SqliteDatabase(const SqliteDatabase &) = delete;

    /// Whether the statement ran to its end.
    template <typename... Values>
    bool run(const QByteArray &sql, const Values &...values)
    {
        return finish(bound(sql, values...));
    }

    template <typename... Values>
    [[nodiscard]] SqliteRows rows(const QByteArray &sql, const Values &...values)
    {
        return SqliteRows(this, bound(sql, values...));
    }

    /// The first column of the first row; 0 when there is none.
    template <typename... Values>
    [[nodiscard]] qint64 number(const QByteArray &sql, const Values &...values)
    {
        SqliteRows found = rows(sql, values...);
        return found.next() ? found.integer(0) : 0;
    }

    /// Runs work in one transaction. What it did stays only when it answers true and the whole could be written.
    template <typename Work>
    [[nodiscard]] bool transaction(Work work)
    {
        if (!run("BEGIN IMMEDIATE"))
            return false;
        if (work() && run("COMMIT"))
            return true;
        rollBack();
        return false;
    }

    /// Stores the items in one transaction. A row that the table refuses, as one whose key it holds already, is left
    /// out; any other failure takes all of them back.
    template <typename Items, typename Work>
    [[nodiscard]] bool forEach(const Items &items, Work work)
    {
        return transaction([&] {
            for (const auto &item : items)
                if (!work(item) && !wasRefused())
                    return false;
            return true;
        });
    }

    /// Writes the database as it is at this moment into a new file, while others go on using it.
    [[nodiscard]] bool copyTo(const QString &path);

    /// How many rows the last statement wrote.
    int changedRows() const { return sqlite3_changes(connection); }

    QString path() const { return QString::fromUtf8(sqlite3_db_filename(connection, "main")); }

    /// SQLite's code and text for the last failure. Every way of running out of space is SQLITE_FULL.
    int errorCode() const { return code; }
    QString errorText() const;

    /// Whether the last failure was a constraint of the table, so that the rest of the database is sound.
    bool wasRefused() const { return (code & 0xff) == SQLITE_CONSTRAINT; }

private:
    friend class SqliteRows;

    void fail(int result);
    sqlite3_stmt *prepared(const QByteArray &sql);
    bool finish(sqlite3_stmt *statement);
    void rollBack();

    template <typename... Values>
    sqlite3_stmt *bound(const QByteArray &sql, const Values &...values)
    {
        sqlite3_stmt *statement = prepared(sql);
        [[maybe_unused]] int place = 0;
        if (statement)
            (bind(statement, ++place, values), ...);
        return statement;
    }

    template <typename... Fields>
    sqlite3_stmt *bound(const QByteArray &sql, const std::tuple<Fields...> &fields)
    {
        return std::apply([&](const auto &...field) { return bound(sql, field...); }, fields);
    }

    static void bind(sqlite3_stmt *statement, int place, const QString &text);
    static void bind(sqlite3_stmt *statement, int place, const QByteArray &utf8);
    static void bind(sqlite3_stmt *statement, int place, const QStringList &list);
    static void bind(sqlite3_stmt *statement, int place, SqliteNumber auto number)
    {
        sqlite3_bind_int64(statement, place, qint64(number));
    }

    sqlite3 *connection = nullptr;
    int code = SQLITE_OK;
    QHash<QByteArray, sqlite3_stmt *> statements;
};
