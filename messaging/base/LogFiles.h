#pragma once

#include <QFile>

#include <mutex>

/// A folder of log files: a new file every day, the last three kept, and never more than 20 MiB of them.
class LogFiles
{
public:
    explicit LogFiles(const QString &folder) : folder(folder) {}

    /// Any thread may write.
    void write(const QString &text);

private:
    void openNext();
    void removeOld();

    const QString folder;
    std::mutex lock;
    QFile file;
    qint64 opened = 0;
};
