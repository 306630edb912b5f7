#include "platform/base/WorkQueue.h"

#include <QCoreApplication>

#include <openssl/crypto.h>

// Waiting for a thread of Qt does not wait until it has freed its share of OpenSSL, and many threads end just before
// the program. So OpenSSL must not free the same at exit.
[[maybe_unused]] static const int keepsOpenSsl = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

WorkQueue::WorkQueue(const QString &name) : thread(std::make_unique<QThread>()), worker(std::make_unique<QObject>())
{
    thread->setObjectName(name);
    worker->moveToThread(thread.get());
    thread->start();
}

WorkQueue::~WorkQueue() { end(); }

// Work that made the thread quit would let it be gone before Qt, which has just delivered that work, has woken it.
void WorkQueue::end()
{
    // Qt delivers nothing any more once the application has ended, which the queues of the messaging engine outlive.
    if (QCoreApplication::instance() && thread->isRunning())
        sync([] {});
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
