#include "platform/base/Background.h"
#include "tests/support/waitFor.h"

#include <gtest/gtest.h>

#include <QSemaphore>

TEST(Background, WorkThatBlocksLeavesThePaintersPoolFree)
{
    const int count = QThreadPool::globalInstance()->maxThreadCount();
    QSemaphore gate;
    QObject asker;
    int done = 0;
    for (int job = 0; job < count; ++job)
        inBackground([&] { return gate.tryAcquire(1, 20'000); }, &asker, [&](bool wasOpened) { done += wasOpened; });
    EXPECT_TRUE(QThreadPool::globalInstance()->tryStart([] {}));
    gate.release(count);
    EXPECT_TRUE(waitFor([&] { return done == count; }));
}
