#pragma once

#include "messaging/store/StoreQueue.h"

/// The row of Profile: lists that the open account keeps for itself.
class ProfileTable
{
public:
    explicit ProfileTable(StoreQueue &queue) : queue(queue) {}

    /// The groups whose messages are not to be pushed.
    bool updateIgnoredGroupIds(const QStringList &ids, const QString &account);
    QStringList fetchIgnoredGroupIdsForAccount(const QString &account);

private:
    StoreQueue &queue;
};
