#pragma once

#include "platform/base/Folders.h"

#include <QDir>
#include <QMap>

#include <csignal>
#include <unistd.h>

inline QByteArray readProcess(int id, const char *file)
{
    return folders::readFile(QString("/proc/%1/%2").arg(id).arg(file));
}

inline int parentOf(int id) { return readProcess(id, "stat").split(')').last().split(' ').value(2).toInt(); }

/// Ends the processes that draw this test's pages, as a page does that takes too much memory. The browser forks
/// them from a child that it prepares, or in its sandbox from a grandchild; they have no children themselves.
inline int crashPages()
{
    QMap<int, int> parents;
    for (const QString &entry : QDir("/proc").entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        if (const int id = entry.toInt(); id > 0)
            parents[id] = parentOf(id);
    int ended = 0;
    for (const int id : parents.keys()) {
        const int grandparent = parents.value(parents.value(id));
        if ((grandparent == getpid() || parents.value(grandparent) == getpid()) && parents.key(id) == 0)
            ended += kill(id, SIGKILL) == 0;
    }
    return ended;
}
