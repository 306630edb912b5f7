#pragma once

#include <QObject>
#include <QThread>

#include <functional>
#include <memory>
#include <type_traits>

/// A serial queue: a thread with an event loop of its own that runs work in the order given.
/// Objects may live on it: move them to context()'s thread. Ending the queue first runs what is queued.
///
/// For a single blocking operation off the asker's thread no queue is needed: see inBackground().
class WorkQueue
{
public:
    explicit WorkQueue(const QString &name);
    ~WorkQueue();
    WorkQueue(const WorkQueue &) = delete;

    /// Runs what is queued, and nothing that is given later.
    void end();

    void async(std::function<void()> work);

    /// Waits for the work's result; work given on the queue itself runs at once.
    template <typename Work>
    std::invoke_result_t<Work> sync(Work work)
    {
        if (isCurrent())
            return work();
        if constexpr (std::is_void_v<std::invoke_result_t<Work>>) {
            QMetaObject::invokeMethod(context(), work, Qt::BlockingQueuedConnection);
        } else {
            std::invoke_result_t<Work> result{};
            QMetaObject::invokeMethod(
                context(), [&] { result = work(); }, Qt::BlockingQueuedConnection);
            return result;
        }
    }

    bool isCurrent() const { return QThread::currentThread() == thread.get(); }
    QObject *context() const { return worker.get(); }

private:
    std::unique_ptr<QThread> thread;
    std::unique_ptr<QObject> worker;
};

/// Runs work on the thread of the window.
void onMainThread(std::function<void()> work);
