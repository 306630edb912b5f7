#include "app/chat/rows/Thumbnails.h"

#include "messaging/message/Picture.h"
#include "platform/base/PictureEncoding.h"

#include <QCache>
#include <QMutex>

namespace thumbnails {
namespace {

constexpr QSizeF bound(240, 240);        // twice a bubble's picture, for dense screens
constexpr qsizetype mostBytes = 4 << 20; // a page of twenty, and what is in view

QMutex mutex;
QCache<QString, QImage> memory(mostBytes);

QImage loadUpTo(const QString &path, double mostPixels)
{
    if (const QImage known = cached(path); !known.isNull())
        return known;
    if (const QSizeF size = picture::sizeOf(path); size.width() * size.height() > mostPixels)
        return {};
    const QImage picture = onWhite(picture::read(path, bound));
    const QMutexLocker lock(&mutex);
    if (!picture.isNull())
        memory.insert(path, new QImage(picture), picture.sizeInBytes());
    return picture;
}

}

QImage cached(const QString &path)
{
    const QMutexLocker lock(&mutex);
    const QImage *picture = memory.object(path);
    return picture ? *picture : QImage();
}

QImage load(const QString &path) { return loadUpTo(path, 64e6); }

void preload(const QString &path) { loadUpTo(path, 1e6); }

}
