#include "platform/base/WorkQueue.h"

#include <QCoreApplication>

WorkQueue::WorkQueue(const QString &name) : thread(std::make_unique<QThread>()), worker(std::make_unique<QObject>())
{
    thread->setObjectName(name);
    worker->moveToThread(thread.get());
    thread->start();
}

WorkQueue::~WorkQueue()
{
    // Quitting from the queue itself leaves it time for everything given before. But Qt delivers nothing any more once
    // the application has ended, which the queues of the messaging engine outlive.
    if (QCoreApplication::instance())
        async([thread = thread.get()] { thread->quit(); });
    else
        thread->quit();
    thread->wait();
}

void WorkQueue::async(std::function<void()> work)
{
    QMetaObject::invokeMethod(context(), std::move(work), Qt::QueuedConnection);
}

void onMainThread(std::function<void()> work)
{
    QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(work), Qt::QueuedConnection);
}
