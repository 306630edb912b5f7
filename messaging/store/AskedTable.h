#pragma once

#include "messaging/store/StoreQueue.h"

/// The rows of Asked: what the account has said to somebody about a group, until it is answered. That may take days.
class AskedTable
{
public:
    explicit AskedTable(StoreQueue &queue) : queue(queue) {}

    /// The kinds are those of the caller.
    bool insertAsked(int kind, const QString &groupId, const QString &username);
    /// Whether it was there: only one answer finds it.
    bool deleteAsked(int kind, const QString &groupId, const QString &username);

private:
    StoreQueue &queue;
};
