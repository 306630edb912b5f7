#pragma once

#include "messaging/base/Shared.h"
#include "messaging/store/SqliteDatabase.h"

#include <memory>
#include <mutex>

/// The database of the account whose store is open, lent to one piece of work at a time, from any thread. Every table
/// works through it, so that no two pieces of work interleave and none reaches the rows of another account.
class StoreQueue
{
public:
    /// The database for as long as the turn lives, or nothing. A holder takes no second turn.
    class Turn
    {
    public:
        explicit operator bool() const { return database; }
        SqliteDatabase *operator->() const { return database; }
        SqliteDatabase &operator*() const { return *database; }

        /// Whose database it is, and its file; that is empty when there is none.
        QString account;
        QString path() const { return database ? database->path() : QString(); }

        /// One statement, as the database runs it; false, 0 or no rows when there is none.
        template <typename... Values>
        bool run(const QByteArray &sql, const Values &...values) const
        {
            return database && database->run(sql, values...);
        }
        template <typename... Values>
        qint64 number(const QByteArray &sql, const Values &...values) const
        {
            return database ? database->number(sql, values...) : 0;
        }
        template <typename... Values>
        [[nodiscard]] SqliteRows rows(const QByteArray &sql, const Values &...values) const
        {
            return database ? database->rows(sql, values...) : SqliteRows(nullptr, nullptr);
        }

    private:
        friend class StoreQueue;
        std::unique_lock<std::mutex> lock;
        SqliteDatabase *database = nullptr;
    };

    /// A turn on whatever store is open.
    [[nodiscard]] Turn turn();

    /// A turn only while the store of exactly this account is open.
    [[nodiscard]] Turn turn(const QString &account);

    void open(std::unique_ptr<SqliteDatabase> opened, const QString &account);
    void close() { open(nullptr, {}); }

    /// The account whose store is open, in lower case; null while there is none. Does not wait for a turn.
    QString loginAccount() const { return account(); }

private:
    std::mutex mutex;
    std::unique_ptr<SqliteDatabase> database;
    Shared<QString> account;
};
