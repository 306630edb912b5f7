#include "app/chat/rows/Thumbnails.h"

#include "messaging/message/Picture.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/pictures/PictureThreads.h"

#include <QCache>
#include <QCoreApplication>
#include <QMutex>

namespace thumbnails {
namespace {

constexpr QSizeF bound(240, 240);        // twice a bubble's picture, for dense screens
constexpr qsizetype mostBytes = 4 << 20; // a page of twenty, and what is in view

QMutex mutex;
QCache<QString, QImage> memory(mostBytes);

QImage load(const QString &path)
{
    if (const QImage known = cached(path); !known.isNull())
        return known;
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

void fetch(const QString &path, const QObject *asker, Done done)
{
    static QHash<QString, QList<Done>> waiting;
    waiting[path] << relayed(asker, std::move(done));
    if (waiting[path].size() > 1)
        return;
    onPictureThread([path] { return load(path); }, qApp,
                    [path](const QImage &picture) {
                        for (const Done &each : waiting.take(path))
                            each(picture);
                    });
}

void preload(const QString &path)
{
    constexpr double mostPixels = 1e6;
    if (!cached(path).isNull())
        return;
    if (const QSizeF size = picture::sizeOf(path); size.width() * size.height() <= mostPixels)
        (void)load(path);
}

}
