#pragma once

#include <QImage>

/// The small pictures that bubbles show, by their files. The last few dozen stay in memory, however long a chat is.
/// Any thread may ask.
namespace thumbnails {

/// Null when it is not in memory.
QImage cached(const QString &path);

/// Reads the disk. Null when the file holds no picture, or one that is larger than a camera makes.
QImage load(const QString &path);

/// The same for a row that is about to be shown, unless it would keep other rows waiting.
void preload(const QString &path);

}
