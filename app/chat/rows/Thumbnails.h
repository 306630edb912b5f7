#pragma once

#include <QImage>

#include <functional>

/// The small pictures that bubbles show, by their files. The last few dozen stay in memory, however long a chat is.
namespace thumbnails {

using Done = std::function<void(const QImage &)>;

/// Null when it is not in memory.
QImage cached(const QString &path);

/// Reads the disk, once for all who ask meanwhile, and hands the picture over while the asker lives; null when the file
/// holds none. For the window's thread.
void fetch(const QString &path, const QObject *asker, Done done);

/// Reads it at once for a row that is about to be shown, unless it would keep other rows waiting.
void preload(const QString &path);

}
