/*
 * Keeps the ignored groups of an account as one text, the ids joined by commas, so an id must not
 * contain one.
 */
#include "messaging/store/ProfileTable.h"

bool ProfileTable::updateIgnoredGroupIds(const QStringList &ids, const QString &account)
{
    // A row that exists keeps its blackList, because only the ignored ids are updated.
    return queue.turn(account).run("INSERT INTO Profile (account,ignoredGroupIds,blackList) VALUES (?,?,'')"
                                   " ON CONFLICT (account) DO UPDATE SET ignoredGroupIds=excluded.ignoredGroupIds",
                                   account, ids.join(','));
}

QStringList ProfileTable::fetchIgnoredGroupIdsForAccount(const QString &account)
{
    const auto database = queue.turn(account);
    SqliteRows row = database.rows("SELECT ignoredGroupIds FROM Profile WHERE account=?", account);
    return row.next() ? row.text(0).split(',', Qt::SkipEmptyParts) : QStringList();
}
