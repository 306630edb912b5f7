/*
 * Appends a time-stamped line to the log file and, where the configuration asks for it, repeats it
 * on the console.
 */
#include "messaging/calls/ice/iceLog.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"

#include <QFile>

#include <cstdio>

namespace {

constexpr qint64 longestLog = 1 << 20;

}

void iceLog(const QString &line)
{
    QFile file(DirectoryUtils::logDir() + "/icelog.txt");
    // Line breaks inside the text become spaces, so one call stays one line.
    const QByteArray bytes =
        (QDateTime::currentDateTime().toString(Qt::ISODateWithMs) + ' ' + line.simplified() + '\n').toUtf8();
    // From 1 MiB on, the file is emptied and begun anew.
    if (!file.open(file.size() < longestLog ? QFile::Append : QFile::WriteOnly) || file.write(bytes) < 0)
        return;
    if (CPConfigManager::shareManager().sdkConfig().enableConsoleLogger)
        std::fputs(bytes.constData(), stdout);
}
