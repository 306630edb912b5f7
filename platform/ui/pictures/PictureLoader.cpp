#include "platform/ui/pictures/PictureLoader.h"

#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/base/NetworkState.h"
#include "platform/pictures/PictureThreads.h"

#include <QCoreApplication>
#include <QNetworkDiskCache>
#include <QNetworkReply>

namespace {

constexpr int memoryLimit = 65 * 1024; // kilobytes of pixels, for four of the largest
constexpr qint64 diskLimit = 100 << 20;
constexpr qint64 largestFile = 20 << 20;
constexpr double mostPixels = 2048 * 2048; // more than any window shows
constexpr int timeLimit = 20000;

}

QImage PictureLoader::read(const PictureFile &file) { return file.readWithin(mostPixels); }

PictureLoader &PictureLoader::instance()
{
    static auto *loader = new PictureLoader(qApp);
    return *loader;
}

PictureLoader::PictureLoader(QObject *parent) : QObject(parent), memory(memoryLimit)
{
    auto *disk = new QNetworkDiskCache(this);
    disk->setCacheDirectory(folders::caches() + "/pictures");
    disk->setMaximumCacheSize(diskLimit);
    network.setCache(disk);
}

void PictureLoader::fetch(QUrl address, QObject *asker, Done done)
{
    if (!configuration::isWebAddress(address))
        return done({});
    address = configuration::secured(address);
    if (const QPixmap *picture = memory.object(address))
        return done(*picture);
    const bool running = waiting.contains(address);
    waiting[address].append({asker, std::move(done)});
    if (running)
        return;
    if (const QByteArray file = fromDisk(address); !file.isEmpty())
        show(address, file);
    else
        request(address);
}

// Left to itself, Qt fetches anew whatever came without a word on how long it is good. Here that is good for ever.
QByteArray PictureLoader::fromDisk(const QUrl &address)
{
    const QDateTime end = network.cache()->metaData(address).expirationDate();
    if (end.isValid() && end < QDateTime::currentDateTimeUtc())
        return {};
    const std::unique_ptr<QIODevice> file(network.cache()->data(address));
    return file ? file->readAll() : QByteArray();
}

void PictureLoader::request(const QUrl &address)
{
    QNetworkRequest request(address);
    request.setTransferTimeout(timeLimit);
    request.setAttribute(QNetworkRequest::ConnectionCacheExpiryTimeoutSecondsAttribute, NetworkState::secondsKept);
    QNetworkReply *reply = network.get(request);
    connect(reply, &QNetworkReply::downloadProgress, reply, [reply](qint64 received, qint64 total) {
        if (std::max(received, total) > largestFile)
            reply->abort();
    });
    connect(reply, &QNetworkReply::finished, this, [=, this] {
        reply->deleteLater();
        if (reply->error() == QNetworkReply::NoError)
            show(address, reply->readAll());
        else
            finish(address, {});
    });
}

void PictureLoader::show(const QUrl &address, const QByteArray &file)
{
    onPictureThread([file] { return read(PictureFile(file)); }, this,
                    [=, this](const QImage &picture) {
                        if (picture.isNull())
                            network.cache()->remove(address);
                        finish(address, QPixmap::fromImage(picture));
                    });
}

void PictureLoader::finish(const QUrl &address, const QPixmap &picture)
{
    if (!picture.isNull())
        memory.insert(address, new QPixmap(picture), picture.width() * picture.height() * 4 / 1024);
    for (const Waiting &each : waiting.take(address))
        if (each.asker)
            each.done(picture);
}
