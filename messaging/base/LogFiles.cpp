/*
 * Writes lines with a time stamp to the current log file under one lock, and changes files when
 * the current one is a day old. Since opened starts at 0, the first write opens a file as well.
 * Opening goes on with a recent file or begins a new one, then removes old ones.
 */
#include "messaging/base/LogFiles.h"

#include "platform/base/Configuration.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>

namespace {

constexpr qint64 aDay = 24 * 60 * 60;
constexpr int mostFiles = 3;
constexpr qint64 mostBytes = 20 << 20;

const QString timeFormat = "yyyy-MM-dd HH-mm";

QString programName()
{
    const QString identifier = configuration::text("bundleIdentifier");
    return identifier.isEmpty() ? QCoreApplication::applicationName() : identifier;
}

}

void LogFiles::write(const QString &text)
{
    const std::lock_guard guard(lock);
    if (QDateTime::currentSecsSinceEpoch() - opened >= aDay)
        openNext();
    file.write((QDateTime::currentDateTime().toString("yyyy/MM/dd HH:mm:ss:zzz") + "  " + text + "\n").toUtf8());
    file.flush();
}

void LogFiles::openNext()
{
    const QDateTime now = QDateTime::currentDateTime();
    const QFileInfoList newestFirst = QDir(folder).entryInfoList({"*.log"}, QDir::Files, QDir::Time);
    QString name = programName() + " " + now.toString(timeFormat) + ".log";
    opened = now.toSecsSinceEpoch();
    if (!newestFirst.isEmpty()) {
        // A file that an earlier run began today goes on.
        const QString begun = newestFirst.first().completeBaseName().right(timeFormat.size());
        // The pattern is as long as the date it writes, 16 characters, so the program name before
        // it does not matter.
        const QDateTime last = QDateTime::fromString(begun, timeFormat);
        if (last.isValid() && last.secsTo(now) < aDay) {
            name = newestFirst.first().fileName();
            // The age counts from the start in the name, so restarts do not prolong a file's day.
            opened = last.toSecsSinceEpoch();
        }
    }
    file.close();
    file.setFileName(folder + "/" + name);
    if (file.open(QIODevice::Append))
        file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    removeOld();
}

void LogFiles::removeOld()
{
    qint64 bytes = 0;
    int count = 0;
    for (const QFileInfo &found : QDir(folder).entryInfoList({"*.log"}, QDir::Files, QDir::Time)) {
        bytes += found.size();
        // The newest file stays whatever its size. With files of 15, 4 and 3 MiB, the third brings
        // the sum to 22 and goes.
        if (++count > mostFiles || (count > 1 && bytes > mostBytes))
            QFile::remove(found.filePath());
    }
}
