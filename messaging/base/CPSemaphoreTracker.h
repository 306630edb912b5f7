#pragma once

#include "messaging/base/CPError.h"

#include <QHash>
#include <QVariantMap>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>

/// How a wait ended, and what the answer brought along.
struct CPSemaphoreWaitInfo {
    enum Result { TimedOut, Cancelled, Signalled };

    /// The wait's own error, or the one that the answer holds under "error".
    std::optional<CPError> error() const;

    Result result = TimedOut;
    QVariantMap info;
};

/// Lets a blocking operation wait for its answer, which comes in on another thread. Both name the request by a key; at
/// most one wait has the same key.
class CPSemaphoreTracker
{
public:
    /// Cancels every wait and lets the waiters leave.
    ~CPSemaphoreTracker();

    /// Sends the request once the wait is known, so that no answer is too early, and ends at the latest with the time.
    /// Without a key or without time nothing is sent. Never call it on the thread that brings the answers.
    [[nodiscard]] CPSemaphoreWaitInfo wait(const QString &key, std::chrono::milliseconds timeout,
                                           const std::function<void()> &send);

    /// Wakes whoever waits for the key; false when nobody does. Later values go before earlier ones.
    bool signal(const QString &key, const QVariantMap &info = {});
    /// The key of a cancelled wait is free at once.
    bool cancel(const QString &key);
    void removeAll();

    qsizetype count() const;

private:
    mutable std::mutex lock;
    std::condition_variable woken;
    QHash<QString, CPSemaphoreWaitInfo *> waits;
    /// The threads inside wait(), also those that were cancelled and have not woken yet.
    int waiters = 0;
};

Q_DECLARE_METATYPE(CPError)
