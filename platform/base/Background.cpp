#include "platform/base/Background.h"

#include <QCoreApplication>

QThreadPool *workerPool()
{
    static QThreadPool *const pool = [] {
        constexpr int threads = 32;   // most of them wait for a peer, so the number of cores is no measure
        auto *made = new QThreadPool; // never deleted: work may be given until the program ends
        made->setMaxThreadCount(threads);
        // As with the global pool, the application does not end under running work.
        qAddPostRoutine([] { workerPool()->waitForDone(); });
        return made;
    }();
    return pool;
}
