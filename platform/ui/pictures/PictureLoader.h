#pragma once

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

    /// A picture from outside, upright and no larger than a window needs. Null unless it is a PNG, JPEG, GIF or WebP of
    /// a size that a camera makes.
    static QImage decode(QIODevice &file);

private:
    struct Waiting {
        QPointer<QObject> asker;
        Done done;
    };

    QByteArray fromDisk(const QUrl &address);
    void request(const QUrl &address);
    void read(const QUrl &address, const QByteArray &file);
    void finish(const QUrl &address, const QPixmap &picture);

    QNetworkAccessManager network;
    QCache<QUrl, QPixmap> memory;
    QHash<QUrl, QList<Waiting>> waiting;
};
