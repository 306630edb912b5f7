#include "platform/base/HomeLock.h"

#include "platform/base/Folders.h"

#include <QDateTime>
#include <QStorageInfo>
#include <QSysInfo>
#include <QUuid>

#include <cerrno>
#include <condition_variable>
#include <mutex>

#include <fcntl.h>

namespace {

constexpr char nobody[] = "nobody";
constexpr int signsInSilence = 3;

// Until it starts anew: what it ran has ended by then.
QByteArray thisMachine() { return QSysInfo::bootUniqueId() + ' '; }

// Nobody but this machine's own clients locks files on a disk in it.
bool isInThisMachine(const QString &path) { return QStorageInfo(path).device().startsWith("/dev/"); }

}

HomeLock::HomeLock(const QString &folder, std::chrono::milliseconds silence)
    : file(folder + "/lock"), longestSilence(silence)
{
}

HomeLock::~HomeLock()
{
    if (!signs.joinable())
        return;
    signs.request_stop();
    signs.join();
    if (folders::readFile(file.fileName()) == holder)
        write(nobody);
}

void HomeLock::take()
{
    const bool isFree = lock();
    const QByteArray last = folders::readFile(file.fileName());
    if (last.startsWith(thisMachine()) || isInThisMachine(file.fileName())) {
        if (isFree)
            return keep(isFree);
        emit refused();
        return;
    }
    if (isFree && (last.isEmpty() || last == nobody))
        return keep(isFree);
    emit waiting();
    QTimer::singleShot(longestSilence, this, [=, this, before = lastSign()] {
        if (lastSign() == before)
            return keep(isFree);
        file.close();
        emit refused();
    });
}

// A disk that takes no lock, such as a full one, is no reason to refuse the student.
bool HomeLock::lock()
{
    file.close();
    if (!file.open(QIODevice::ReadWrite))
        return true;
    // Beyond what is written: some network disks let nobody read what is locked.
    struct flock place = {.l_type = F_WRLCK, .l_whence = SEEK_SET, .l_start = 4096, .l_len = 1, .l_pid = 0};
    return fcntl(file.handle(), F_OFD_SETLK, &place) == 0 || (errno != EAGAIN && errno != EACCES);
}

// Only a file that is opened anew is sure to show what another machine has made of it.
QDateTime HomeLock::lastSign() const
{
    QFile now(file.fileName());
    return now.open(QIODevice::ReadOnly) ? now.fileTime(QFile::FileModificationTime) : QDateTime();
}

void HomeLock::keep(bool isFree)
{
    if (!isFree) { // a server may keep the lock of a machine that has lost its power for ever
        file.remove();
        lock();
    }
    write(thisMachine() + QUuid::createUuid().toByteArray());
    holder = folders::readFile(file.fileName());
    signs = std::jthread([this](const std::stop_token &end) { giveSigns(end); });
    emit taken();
}

// On a thread of its own: the window must not wait for a disk on the network, and a busy window is no dead client.
void HomeLock::giveSigns(const std::stop_token &end)
{
    std::mutex pause;
    std::unique_lock lock(pause);
    std::condition_variable_any ending;
    while (!ending.wait_for(lock, end, longestSilence / signsInSilence, [&] { return end.stop_requested(); })) {
        const QByteArray now = folders::readFile(file.fileName());
        if (!now.isEmpty() && now != holder) { // empty: or unreadable for the moment
            QMetaObject::invokeMethod(this, &HomeLock::lost, Qt::QueuedConnection);
            return;
        }
        file.setFileTime(QDateTime::currentDateTime(), QFile::FileModificationTime);
    }
}

// Through a file of its own, whose end shows it to other machines.
void HomeLock::write(const QByteArray &text)
{
    QFile shown(file.fileName());
    if (shown.open(QIODevice::WriteOnly))
        shown.write(text);
}
