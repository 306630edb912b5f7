#pragma once

#include <QSqlDatabase>
#include <QSqlQuery>
#include <QVariant>

#include <optional>

/// A database file in the Documents folder, open for as long as this object lives. It begins as a copy of the resource
/// of its name, if there is one. A damaged file is set aside and a new one begun.
class XGDB
{
public:
    explicit XGDB(const QString &fileName);
    ~XGDB();
    XGDB(const XGDB &) = delete;

    /// The statement, run with its values bound; nothing when it failed or the file could not be opened.
    std::optional<QSqlQuery> run(const QString &statement, const QVariantList &values = {}) const;

    static void deleteDatabase(const QString &fileName);

private:
    bool open();
    bool isDamaged() const;

    QSqlDatabase db;
};

/// The base of a table's object. Each has a connection of its own to the file.
class XGDBBase
{
public:
    explicit XGDBBase(const QString &fileName) : db(fileName) {}

protected:
    XGDB db;
};
