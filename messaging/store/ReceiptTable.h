#pragma once

#include "messaging/message/CPReceipt.h"
#include "messaging/store/StoreQueue.h"

#include <optional>

/// The rows of Receipt: acknowledgements that wait until they can be sent. One may be stored more than once.
class ReceiptTable
{
public:
    explicit ReceiptTable(StoreQueue &queue) : queue(queue) {}

    bool insertReceipt(const CPReceipt &receipt) { return insertReceipt(receipt, queue.loginAccount()); }
    bool insertReceipt(const CPReceipt &receipt, const QString &account);
    bool insertReceipts(const QList<CPReceipt> &receipts);

    /// The table has no key, so these add rows too.
    bool replaceReceipt(const CPReceipt &receipt) { return insertReceipt(receipt); }
    bool replaceReceipts(const QList<CPReceipt> &receipts) { return insertReceipts(receipts); }

    /// Every row about the same message that is of the same type.
    bool deleteReceipt(const CPReceipt &receipt) { return deleteReceipts({receipt}); }
    bool deleteReceipts(const QList<CPReceipt> &receipts);
    bool deleteAllReceiptsForType(CPReceiptType type, const QString &account);

    std::optional<CPReceipt> fetchReceiptForID(const QString &id, CPReceiptType type);
    QList<CPReceipt> fetchReceiptsForIDs(const QStringList &ids, CPReceiptType type);
    QList<CPReceipt> fetchReceiptsForType(CPReceiptType type, const QString &account);

private:
    StoreQueue &queue;
};
