#pragma once

#include "messaging/base/Shared.h"

#include <QHash>
#include <QThreadPool>

#include <functional>

/// Work that may block, kept in order by a key: that of one key runs in turn, that of different keys side by side.
class Lanes
{
public:
    explicit Lanes(QThreadPool &pool) : pool(pool) {}

    void run(const QString &key, std::function<void()> work);
    bool isBusy(const QString &key) const { return waiting().contains(key); }

private:
    void drain(const QString &key);

    QThreadPool &pool;
    /// A key is here for as long as a thread works on it.
    Shared<QHash<QString, QList<std::function<void()>>>> waiting;
};
