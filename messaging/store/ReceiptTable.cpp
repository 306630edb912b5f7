/*
 * Stores receipts and finds or deletes them by type, or by message id and type. Reading goes
 * through fetch and new rows through insert, which share one list of columns and one tuple of
 * fields. Lists are written or deleted in one transaction.
 */
#include "messaging/store/ReceiptTable.h"

namespace {

// Two of the columns are named like SQL's own words.
const QByteArray columns = "receiptId,\"from\",\"to\",timestamp,type,isGroup,isAnonymous";

// The order must be that of the columns above, which is not the table's own, where type comes
// last.
auto fields(auto &receipt)
{
    return std::tie(receipt.chatId, receipt.from, receipt.to, receipt.timestamp, receipt.type, receipt.isGroup,
                    receipt.isAnonymous);
}

// The values fill the question marks of the condition in order. A temporary turn passed by the
// caller lasts until the list is built.
template <typename... Values>
QList<CPReceipt> fetch(const StoreQueue::Turn &database, const QByteArray &where, const Values &...values)
{
    QList<CPReceipt> receipts;
    SqliteRows row = database.rows("SELECT " + columns + " FROM Receipt WHERE " + where, values...);
    while (row.next())
        row.read(fields(receipts.emplaceBack()));
    return receipts;
}

bool insert(SqliteDatabase &database, const CPReceipt &receipt)
{
    return database.run("INSERT INTO Receipt (" + columns + ") VALUES (?,?,?,?,?,?,?)", fields(receipt));
}

}

bool ReceiptTable::insertReceipt(const CPReceipt &receipt, const QString &account)
{
    const auto database = queue.turn(account);
    return database && insert(*database, receipt);
}

bool ReceiptTable::insertReceipts(const QList<CPReceipt> &receipts)
{
    const auto database = queue.turn();
    return !receipts.isEmpty() && database
        && database->forEach(receipts, [&](const CPReceipt &receipt) { return insert(*database, receipt); });
}

bool ReceiptTable::deleteReceipts(const QList<CPReceipt> &receipts)
{
    const auto database = queue.turn();
    return !receipts.isEmpty() && database && database->forEach(receipts, [&](const CPReceipt &receipt) {
        return database->run("DELETE FROM Receipt WHERE receiptId=? AND type=?", receipt.chatId, receipt.type);
    });
}

bool ReceiptTable::deleteAllReceiptsForType(CPReceiptType type, const QString &account)
{
    return queue.turn(account).run("DELETE FROM Receipt WHERE type=?", type);
}

std::optional<CPReceipt> ReceiptTable::fetchReceiptForID(const QString &id, CPReceiptType type)
{
    const QList<CPReceipt> found = fetchReceiptsForIDs({id}, type);
    // Several rows may match, and without an ORDER BY it is up to SQLite which comes first.
    return found.isEmpty() ? std::nullopt : std::optional(found.first());
}

QList<CPReceipt> ReceiptTable::fetchReceiptsForIDs(const QStringList &ids, CPReceiptType type)
{
    // The ids are bound as one JSON array, so any number of them uses the same statement; an empty
    // list finds nothing.
    return fetch(queue.turn(), "receiptId IN " + sqliteList + " AND type=?", ids, type);
}

QList<CPReceipt> ReceiptTable::fetchReceiptsForType(CPReceiptType type, const QString &account)
{
    return fetch(queue.turn(account), "type=?", type);
}
