#pragma once

#include <QObject>
#include <QThreadPool>

#include <memory>
#include <optional>

/// The threads for work that blocks or takes long. Qt's global pool is not for that: painting waits for it.
QThreadPool *workerPool();

/// Makes the other forms of a blocking operation: runs it on a worker and hands its result to done, on the thread of
/// the asker and only if the asker still lives. For the form that reports by an event, done emits the signal.
template <typename Work, typename Done>
void inBackground(Work work, const QObject *asker, Done done)
{
    const auto result = std::make_shared<std::optional<std::invoke_result_t<Work>>>();
    // A connection, unlike a posted call or a future's continuation, ends safely with an asker on another thread.
    auto running = std::make_shared<QObject>();
    running->moveToThread(nullptr);
    QObject::connect(
        running.get(), &QObject::destroyed, asker,
        [result, done] {
            if (*result)
                done(**result);
        },
        Qt::QueuedConnection);
    workerPool()->start([work, result, running = std::move(running)] { *result = work(); });
}
