#include "platform/pictures/PictureThreads.h"

#include <QCoreApplication>
#include <QThreadPool>

#include <atomic>
#include <cstdlib>

#include <unistd.h>

namespace {

std::atomic<bool> isEnding = false;
// Aligned, as some linkers misplace what follows a single byte, and then the program does not start.
alignas(16) thread_local bool isPictureThread = false;

QThreadPool &pool()
{
    static QThreadPool *const pool = [] {
        auto *made = new QThreadPool; // never deleted: work may be given until the program ends
        made->setMaxThreadCount(2);   // each may need some hundred megabytes
        made->setExpiryTimeout(-1);   // slides have text, and a thread keeps the fonts that it has loaded
        qAddPostRoutine([] {
            isEnding = true;
            ::pool().clear();
            // A large picture cannot always be given up. Then the program ends before what its thread still uses goes.
            constexpr int longestWait = 500; // milliseconds
            if (!::pool().waitForDone(longestWait))
                on_exit([](int status, void *) { _exit(status); }, nullptr);
        });
        return made;
    }();
    return *pool;
}

}

void startOnPictureThread(std::function<void()> work)
{
    pool().start([work = std::move(work)] {
        isPictureThread = true;
        work();
    });
}

bool isPictureThreadEnding() { return isPictureThread && isEnding; }
