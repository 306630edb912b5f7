#include "messaging/store/AskedTable.h"

bool AskedTable::insertAsked(int kind, const QString &groupId, const QString &username)
{
    return queue.turn().run("INSERT OR IGNORE INTO Asked VALUES (?,?,?)", kind, groupId, username);
}

bool AskedTable::deleteAsked(int kind, const QString &groupId, const QString &username)
{
    const auto database = queue.turn();
    return database.run("DELETE FROM Asked WHERE kind=? AND groupId=? AND username=?", kind, groupId, username)
        && database->changedRows() > 0;
}
