#include "platform/stream/Broadcast.h"
#include "tests/support/waitFor.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include <csignal>
#include <sys/resource.h>

using stream::Broadcast;

TEST(Broadcast, AFileThatTheDiskDoesNotTakeIsAborted)
{
    const QTemporaryDir folder;
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    for (const bool isFull : {false, true}) {
        std::atomic<bool> isOnAir = false, isAborted = false, isClosed = false;
        Broadcast film(QUrl::fromLocalFile(folder.filePath("film.mp4")), {}, [&](Broadcast::Event event) {
            isOnAir = isOnAir || event == Broadcast::Event::started;
            isAborted = isAborted || event == Broadcast::Event::aborted;
            isClosed = isClosed || event == Broadcast::Event::closed;
        });
        ASSERT_TRUE(waitFor([&] { return isOnAir.load(); }));
        const rlimit little{isFull ? 500 : limit.rlim_cur, limit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &little);
        QImage picture(320, 240, QImage::Format_RGB32);
        for (const auto colour : {Qt::red, Qt::green, Qt::blue}) {
            picture.fill(colour);
            EXPECT_FALSE(waitFor([] { return false; }, 50));
            film.addPicture(picture);
        }
        EXPECT_FALSE(waitFor([] { return false; }, 200));
        film.finish();
        EXPECT_TRUE(waitFor([&] { return isClosed.load(); }));
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_EQ(isAborted, isFull);
    }
}
