#include "platform/base/HomeLock.h"

#include "platform/base/Folders.h"

#include <QDateTime>
#include <QFile>
#include <QStorageInfo>
#include <QSysInfo>
#include <QTimer>
#include <QUuid>

#include <cerrno>
#include <condition_variable>
#include <mutex>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr int signsInSilence = 3;
constexpr std::chrono::milliseconds nextLook{100};
constexpr std::chrono::minutes longestEnd{1};

// Until it starts anew: what it ran has ended by then.
QByteArray thisMachine() { return QSysInfo::bootUniqueId() + ' '; }

bool isInThisMachine(const QString &path) { return QStorageInfo(path).device().startsWith("/dev/"); }

// Only a file that is opened anew is sure to show what another machine has made of it.
QDateTime lastSign(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.fileTime(QFile::FileModificationTime) : QDateTime();
}

}

HomeLock::HomeLock(const QString &folder, std::chrono::milliseconds silence)
    : folder(folder), file(folder + "/lock"), lock(open(QFile::encodeName(folder), O_RDONLY | O_CLOEXEC)),
      longestSilence(silence)
{
}

HomeLock::~HomeLock()
{
    signs = {};
    if (!holder.isEmpty() && folders::readFile(file) == holder)
        QFile::remove(file);
    close(lock);
}

void HomeLock::take()
{
    // Of the folder itself: no server is asked for that, and nobody replaces it as he may a file in it.
    const bool isLocked = flock(lock, LOCK_EX | LOCK_NB) == 0;
    if (!isLocked && errno == EWOULDBLOCK)
        return waitForEnd();
    if (isInThisMachine(folder)) {
        emit taken();
        return;
    }
    // A client of this machine that had the folders has ended, or the kernel would have refused us the lock.
    if (const QByteArray last = folders::readFile(file); last.isEmpty() || (isLocked && last.startsWith(thisMachine())))
        return keep();
    emit waiting();
    QTimer::singleShot(longestSilence, this, [this, before = lastSign(file)] {
        if (lastSign(file) == before)
            return keep();
        flock(lock, LOCK_UN);
        emit refused();
    });
}

// Who shares the lock lets it go soon.
void HomeLock::letNextWait() { flock(lock, LOCK_SH | LOCK_NB); }

void HomeLock::waitForEnd()
{
    const bool isEnding = flock(lock, LOCK_SH | LOCK_NB) == 0;
    flock(lock, LOCK_UN);
    if (!isEnding || patience.hasExpired()) {
        emit refused();
        return;
    }
    if (patience.isForever()) {
        patience.setRemainingTime(longestEnd);
        emit waiting();
    }
    QTimer::singleShot(nextLook, this, &HomeLock::take);
}

void HomeLock::keep()
{
    holder = thisMachine() + QUuid::createUuid().toByteArray();
    if (!folders::writeFile(file, holder)) // a full disk is no reason to refuse the student
        holder = folders::readFile(file);
    signs = std::jthread([this](const std::stop_token &end) { giveSigns(end); });
    emit taken();
}

// On a thread of its own: the window must not wait for a disk on the network, and a busy window is no dead client.
void HomeLock::giveSigns(const std::stop_token &end)
{
    std::mutex pause;
    std::unique_lock asleep(pause);
    std::condition_variable_any ending;
    while (!ending.wait_for(asleep, end, longestSilence / signsInSilence, [&] { return end.stop_requested(); })) {
        const QByteArray now = folders::readFile(file);
        if (!now.isEmpty() && now != holder) { // empty: or unreadable for the moment
            QMetaObject::invokeMethod(this, &HomeLock::lost, Qt::QueuedConnection);
            return;
        }
        utimensat(AT_FDCWD, QFile::encodeName(file), nullptr, 0);
    }
}
