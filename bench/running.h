/*
 * Keeps a benchmark's event loop turning for a set time, and reads from the kernel what a process
 * has used and what it holds.
 */
#pragma once

#include "bench/frames.h"

#include <QDir>
#include <QEventLoop>
#include <QTimer>

#include <sys/resource.h>

inline void runFor(int milliseconds)
{
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

inline double processorSeconds(int who)
{
    rusage usage{};
    getrusage(who, &usage);
    return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec)
        + double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

// What this process holds, to see that it does not grow.
inline QString holdings()
{
    const auto entries = [](const char *folder) {
        // Descriptors of sockets and pipes look like broken links, which QDir lists only with
        // System.
        return QDir(folder).entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot).size();
    };
    return QString("%1 threads, %2 descriptors, %3 MB")
        .arg(entries("/proc/self/task"))
        .arg(entries("/proc/self/fd"))
        .arg(memoryInMegabytes(), 0, 'f', 1);
}
