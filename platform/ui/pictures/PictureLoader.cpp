#include "platform/ui/pictures/PictureLoader.h"

#include "platform/base/Background.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/base/PictureFormat.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QImageReader>
#include <QNetworkDiskCache>
#include <QNetworkReply>

namespace {

constexpr int memoryLimit = 48 * 1024; // kilobytes of pixels
constexpr qint64 diskLimit = 100 << 20;
constexpr qint64 largestFile = 20 << 20;
constexpr int longestSide = 2048; // more than any window shows
constexpr qint64 mostPixels = 64 << 20;
constexpr int timeLimit = 20000;

}

QImage PictureLoader::decode(QIODevice &file)
{
    const QByteArray format = pictureFormat(file.peek(12));
    if (format.isEmpty())
        return {};
    QImageReader reader(&file, format);
    reader.setAutoDetectImageFormat(false);
    reader.setAutoTransform(true);
    const QSize size = reader.size();
    if (size.isEmpty() || qint64(size.width()) * size.height() > mostPixels)
        return {};
    if (std::max(size.width(), size.height()) > longestSide)
        reader.setScaledSize(size.scaled(longestSide, longestSide, Qt::KeepAspectRatio).expandedTo({1, 1}));
    return reader.read();
}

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
        read(address, file);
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
    QNetworkReply *reply = network.get(request);
    connect(reply, &QNetworkReply::downloadProgress, reply, [reply](qint64 received, qint64 total) {
        if (std::max(received, total) > largestFile)
            reply->abort();
    });
    connect(reply, &QNetworkReply::finished, this, [=, this] {
        reply->deleteLater();
        if (reply->error() == QNetworkReply::NoError)
            read(address, reply->readAll());
        else
            finish(address, {});
    });
}

void PictureLoader::read(const QUrl &address, const QByteArray &file)
{
    const auto decodeFile = [file] {
        QBuffer buffer;
        buffer.setData(file);
        return buffer.open(QIODevice::ReadOnly) ? decode(buffer) : QImage();
    };
    inBackground(decodeFile, this, [=, this](const QImage &picture) {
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
