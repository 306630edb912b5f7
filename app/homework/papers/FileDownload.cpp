#include "app/homework/papers/FileDownload.h"

#include "media/errorPage.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"

#include <QCryptographicHash>
#include <QDir>
#include <QNetworkReply>
#include <QTimer>

#include <cstdio>

namespace {

constexpr qint64 largest = 512 * 1024 * 1024;
constexpr int headLength = 512;
constexpr int longestSilence = 10'000; // milliseconds

QString partOf(const QUrl &address)
{
    const QByteArray name = QCryptographicHash::hash(address.toEncoded(), QCryptographicHash::Sha256).toHex();
    return folders::caches() + "/" + name + ".part";
}

// Word writes papers as web pages and as XML too, and names its own formats at their start.
bool isPaper(const QByteArray &head)
{
    return !isErrorPage(head.toStdString()) || head.contains("microsoft-com:office")
        || head.contains("microsoft.com/office");
}

// In two steps: the caches may be on another disk, and then the first step is a copy.
bool moveTo(const QString &path, QFile &file)
{
    const QString beside = path + ".new";
    QFile::remove(beside);
    return QDir().mkpath(QFileInfo(path).path()) && file.rename(beside)
        && std::rename(QFile::encodeName(beside), QFile::encodeName(path)) == 0;
}

}

QString FileDownload::pathOf(const QString &name) { return folders::documents() + "/filesFolder/" + name; }

FileDownload::FileDownload(const QUrl &from, const QString &to, QObject *owner, const QByteArray &method)
    : QObject(owner), address(from), path(to), method(method), part(partOf(from)), claim(part.fileName())
{
    if (configuration::isWebAddress(address) && claim.isGranted()
        && part.open(QIODevice::Append | QIODevice::Unbuffered))
        request();
    else
        QMetaObject::invokeMethod(
            this, [this] { finish(false); }, Qt::QueuedConnection);
}

void FileDownload::request()
{
    QNetworkRequest request(configuration::secured(address));
    request.setTransferTimeout(longestSilence);
    request.setHeader(QNetworkRequest::ContentLengthHeader, 0); // some servers take no POST without it
    resuming::askForRest(request, part);
    isTaking = false;
    reply = network.sendCustomRequest(request, method);
    connect(reply, &QNetworkReply::readyRead, this, &FileDownload::take);
    connect(reply, &QNetworkReply::finished, this, &FileDownload::end);
}

// Whether the answer goes on where the part ends. One that holds the whole file begins it anew.
bool FileDownload::begin()
{
    const resuming::Range range = resuming::rangeOf(*reply);
    if (range.total > largest || (range.start == 0 && !isPaper(reply->peek(headLength))))
        return false;
    if (range.start == 0)
        part.resize(0);
    total = range.total;
    return range.start == part.size();
}

void FileDownload::take()
{
    isTaking = isTaking || begin();
    if (!isTaking) // bytes from another place, or the words of an error, which may be about to end by itself
        return QTimer::singleShot(0, reply, &QNetworkReply::abort);
    const QByteArray bytes = reply->readAll();
    if (part.size() + bytes.size() > largest || !resuming::append(part, bytes, *reply)) {
        part.resize(0); // on a full disk too, where it would leave no room for anything else
        return reply->abort();
    }
    if (total > 0)
        emit progressed(int(part.size() * 100 / total));
}

void FileDownload::end()
{
    reply->deleteLater();
    if (part.size() > 0 && !isTaking && resuming::isOfAnother(*reply)) {
        part.resize(0);
        return request();
    }
    finish(isTaking && reply->error() == QNetworkReply::NoError && (total < 0 || part.size() == total));
}

void FileDownload::finish(bool isWhole)
{
    const bool success = isWhole && moveTo(path, part);
    if (part.isOpen() && part.size() == 0)
        part.remove();
    part.close();
    claim.release();
    emit finished(success);
    deleteLater();
}
