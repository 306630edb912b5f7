#pragma once

#include <QStringList>

#include <functional>

/// Zip archives on disk. Files stream through; none is held in memory.
namespace zip {

struct Entry {
    QString path;
    /// What it is called in the archive.
    QString name;
};

/// Depth first; links are left out.
QStringList allFilesAtPath(const QString &folder);

/// Asked between pieces of the work.
using Interruption = std::function<bool()>;

/// False when the archive is not whole. A file that has vanished meanwhile is left out.
[[nodiscard]] bool pack(const QString &archive, const QList<Entry> &entries, const Interruption &isInterrupted = {});

/// Overwrites what is there. False for an archive that is damaged, that holds a link or a name which would leave the
/// folder, or that unfolds to more than so many bytes.
[[nodiscard]] bool unpack(const QString &archive, const QString &folder, qint64 mostBytes,
                          const Interruption &isInterrupted = {});

}
