/*
 * Blocks a thread until another one answers for the same key. wait() enters the address of a
 * result on its own stack into a table; signal(), cancel() and removeAll() write through it under
 * the lock, and a result other than TimedOut ends the wait.
 */
#include "messaging/base/CPSemaphoreTracker.h"

#include "messaging/base/Clock.h"

std::optional<CPError> CPSemaphoreWaitInfo::error() const
{
    switch (result) {
    case TimedOut: return errors::ServerTimeout;
    case Cancelled: return errors::TooManyOperationsCancelled;
    case Signalled: break;
    }
    const QVariant found = info.value("error");
    return found.isValid() ? std::optional(found.value<CPError>()) : std::nullopt;
}

CPSemaphoreTracker::~CPSemaphoreTracker()
{
    removeAll();
    // Waiters still need the lock and the condition on their way out, so both must outlast them.
    std::unique_lock guard(lock);
    woken.wait(guard, [this] { return waiters == 0; });
}

CPSemaphoreWaitInfo CPSemaphoreTracker::wait(const QString &key, std::chrono::milliseconds timeout,
                                             const std::function<void()> &send)
{
    CPSemaphoreWaitInfo wait;
    if (key.isEmpty() || timeout <= timeout.zero())
        return wait;
    std::unique_lock guard(lock);
    if (waits.contains(key))
        return {CPSemaphoreWaitInfo::Cancelled, {}};
    waits.insert(key, &wait);
    ++waiters;
    // Sending happens unlocked, because signal() takes the same lock and may come before send()
    // returns.
    guard.unlock();
    // Sending counts too: of 30 seconds, 2 spent in send() leave 28 to wait.
    const Clock::Duration due = Clock::now() + timeout;
    send();
    guard.lock();
    Clock::waitFor(woken, guard, due - Clock::now(), [&wait] { return wait.result != CPSemaphoreWaitInfo::TimedOut; });
    // Of a cancelled wait, the key may be that of a later one.
    if (waits.value(key) == &wait)
        waits.remove(key);
    --waiters;
    woken.notify_all();
    return wait;
}

bool CPSemaphoreTracker::signal(const QString &key, const QVariantMap &info)
{
    const std::lock_guard guard(lock);
    CPSemaphoreWaitInfo *wait = waits.value(key);
    if (!wait)
        return false;
    // The entry stays until the waiter has woken, so a second signal in between still adds its
    // values.
    wait->result = CPSemaphoreWaitInfo::Signalled;
    wait->info.insert(info);
    woken.notify_all();
    return true;
}

bool CPSemaphoreTracker::cancel(const QString &key)
{
    const std::lock_guard guard(lock);
    CPSemaphoreWaitInfo *wait = waits.take(key);
    if (!wait)
        return false;
    *wait = {CPSemaphoreWaitInfo::Cancelled, {}};
    woken.notify_all();
    return true;
}

void CPSemaphoreTracker::removeAll()
{
    const std::lock_guard guard(lock);
    for (CPSemaphoreWaitInfo *wait : std::exchange(waits, {}))
        *wait = {CPSemaphoreWaitInfo::Cancelled, {}};
    woken.notify_all();
}

qsizetype CPSemaphoreTracker::count() const
{
    const std::lock_guard guard(lock);
    return waits.size();
}
