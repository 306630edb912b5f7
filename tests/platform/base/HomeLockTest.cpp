#include "platform/base/HomeLock.h"
#include "platform/base/Folders.h"
#include "tests/support/waitFor.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QStorageInfo>
#include <QTemporaryDir>
#include <QThread>
#include <QTimer>

#include <cerrno>

#include <sys/syscall.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

bool diskTakesLocks = true;

}

// In the C library's place.
extern "C" int flock(int file, int operation) noexcept
{
    if (diskTakesLocks)
        return int(syscall(SYS_flock, file, operation));
    errno = ENOLCK;
    return -1;
}

namespace {

/// A home that could be a network disk: it is on none of this machine's own.
class HomeLockTest : public testing::Test
{
protected:
    static bool isTaken(HomeLock &lock)
    {
        const QSignalSpy taken(&lock, &HomeLock::taken), refused(&lock, &HomeLock::refused);
        lock.take();
        EXPECT_TRUE(waitFor([&] { return taken.size() + refused.size() == 1; }));
        return !taken.isEmpty();
    }

    QTemporaryDir shared{"/dev/shm/tovani-XXXXXX"};
    const QString path = shared.path() + "/lock";
};

TEST_F(HomeLockTest, IsForOneClientAtATimeOnThisMachine)
{
    auto first = std::make_unique<HomeLock>(shared.path(), 1h);
    HomeLock second(shared.path(), 1h);
    EXPECT_TRUE(isTaken(*first));
    EXPECT_FALSE(isTaken(second));
    first.reset();
    EXPECT_TRUE(isTaken(second));
}

TEST_F(HomeLockTest, WaitsForAClientThatIsAboutToEnd)
{
    auto first = std::make_unique<HomeLock>(shared.path(), 1h);
    HomeLock second(shared.path(), 1h);
    EXPECT_TRUE(isTaken(*first));
    first->letNextWait();
    const QSignalSpy waits(&second, &HomeLock::waiting);
    QTimer::singleShot(300ms, [&] { first.reset(); });
    EXPECT_TRUE(isTaken(second));
    EXPECT_FALSE(first);
    EXPECT_EQ(waits.size(), 1);
}

TEST_F(HomeLockTest, StaysWithTheFirstClientWhereTheDiskTakesNoLocks)
{
    const QScopeGuard repaired([] { diskTakesLocks = true; });
    diskTakesLocks = false;
    HomeLock first(shared.path(), 60ms), second(shared.path(), 500ms);
    const QSignalSpy lost(&first, &HomeLock::lost);
    EXPECT_TRUE(isTaken(first));
    EXPECT_FALSE(isTaken(second));
    EXPECT_TRUE(lost.isEmpty());
}

TEST_F(HomeLockTest, LeavesADiskOfThisMachineToTheKernel)
{
    const QTemporaryDir home("./tovani-XXXXXX");
    if (!QStorageInfo(home.path()).device().startsWith("/dev/"))
        GTEST_SKIP() << "this folder may be on a network disk";
    HomeLock first(home.path(), 30ms), second(home.path(), 30ms);
    const QSignalSpy lost(&first, &HomeLock::lost);
    EXPECT_TRUE(isTaken(first));
    EXPECT_TRUE(QDir(home.path()).isEmpty()) << "it would write for ever";
    ASSERT_TRUE(folders::writeFile(home.filePath("lock"), "what another machine has synchronised"));
    EXPECT_FALSE(isTaken(second));
    EXPECT_FALSE(waitFor([&] { return !lost.isEmpty(); }, 100));
}

TEST_F(HomeLockTest, OfAnotherMachineCountsWhileItsTimeGoesOn)
{
    ASSERT_TRUE(folders::writeFile(path, "another machine"));
    {
        QTimer life;
        QObject::connect(&life, &QTimer::timeout, [&] {
            QFile file(path);
            EXPECT_TRUE(file.open(QIODevice::ReadWrite)
                        && file.setFileTime(QDateTime::currentDateTime(), QFile::FileModificationTime));
        });
        life.start(20ms);
        HomeLock refused(shared.path(), 500ms);
        EXPECT_FALSE(isTaken(refused));
    }
    HomeLock lock(shared.path(), 500ms);
    EXPECT_TRUE(isTaken(lock));
}

TEST_F(HomeLockTest, ShowsThatItsClientLivesWhileTheWindowIsBusy)
{
    HomeLock lock(shared.path(), 30ms);
    ASSERT_TRUE(isTaken(lock));
    const auto sign = [this] { return QFileInfo(path).lastModified(); };
    const QDateTime before = sign();
    for (const QDeadlineTimer patience(10s); sign() == before && !patience.hasExpired();)
        QThread::msleep(1);
    EXPECT_GT(sign(), before);
}

TEST_F(HomeLockTest, IsLostToWhoeverTookItMeanwhile)
{
    HomeLock sleeper(shared.path(), 30ms);
    const QSignalSpy lost(&sleeper, &HomeLock::lost);
    EXPECT_TRUE(isTaken(sleeper));
    EXPECT_FALSE(waitFor([&] { return !lost.isEmpty(); }, 100));
    ASSERT_TRUE(folders::writeFile(path, "another machine"));
    EXPECT_TRUE(waitFor([&] { return !lost.isEmpty(); }));
}

}
