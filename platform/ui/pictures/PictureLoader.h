#pragma once

#include "platform/pictures/PictureFile.h"

#include <QCache>
#include <QHash>
#include <QNetworkAccessManager>
#include <QPixmap>
#include <QPointer>

#include <functional>

/// Fetches pictures from the web, each once at a time, and keeps them: the last ones in memory, more on disk.
class PictureLoader : public QObject
{
    Q_OBJECT

public:
    using Done = std::function<void(const QPixmap &)>;

    explicit PictureLoader(QObject *parent = nullptr);
    static PictureLoader &instance();

    /// Hands over the picture, at once when it is in memory, else later and only while the asker lives. A picture
    /// that cannot be had is a null one.
    void fetch(QUrl address, QObject *asker, Done done);

    /// The picture upright and no larger than a window needs.
    static QImage read(const PictureFile &file);

private:
    struct Waiting {
        QPointer<QObject> asker;
        Done done;
    };

    QByteArray fromDisk(const QUrl &address);
    void request(const QUrl &address);
    void show(const QUrl &address, const QByteArray &file);
    void finish(const QUrl &address, const QPixmap &picture);

    QNetworkAccessManager network;
    QCache<QUrl, QPixmap> memory;
    QHash<QUrl, QList<Waiting>> waiting;
};
