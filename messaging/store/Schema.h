#pragma once

#include "messaging/store/SqliteDatabase.h"

#include <QDir>

/// The tables of an account's store.
namespace schema {

/// Kept in the file as its user_version. A file with a higher number is a newer program's, and is left alone.
inline constexpr int version = 1;

/// Creates what is missing and brings an older file up to date, with the attachments in the folder of its chats; what
/// is there stays as it is.
[[nodiscard]] bool createTables(SqliteDatabase &database, const QDir &chats);

/// Reads what every login shows first, the newest message of each conversation: a damaged file often opens well.
[[nodiscard]] bool isReadable(SqliteDatabase &database);

/// Copies the rows of a table, perhaps of another attached file, into one of ours. Columns that we do not have are
/// left out, and so are rows whose keys are there already. A table that does not exist has no rows.
[[nodiscard]] bool copyRows(SqliteDatabase &database, const QString &file, const QString &table, const QString &into);

}
