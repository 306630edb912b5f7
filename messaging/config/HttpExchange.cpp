#include "messaging/config/HttpExchange.h"

#include "media/errorPage.h"
#include "messaging/base/CPLogServer.h"
#include "platform/base/NetworkState.h"
#include "platform/base/Resuming.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QHttpMultiPart>
#include <QNetworkReply>
#include <QPointer>
#include <QTimer>

#include <future>

#include <unistd.h>

namespace {

// Far above every answer of the service.
constexpr qint64 mostBytes = 16 << 20;
// So much of a file may wait for the disk.
constexpr qint64 pieceBytes = 1 << 20;

int statusOf(const QNetworkReply &reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

HttpReply resultOf(QNetworkReply &reply)
{
    const QNetworkReply::NetworkError error = reply.error();
    if (error != QNetworkReply::NoError)
        qCInfo(chirpa, "%s: %s", qPrintable(reply.url().path()), qPrintable(reply.errorString()));
    if (error == QNetworkReply::OperationCanceledError)
        return {.timedOut = true};
    // From here on errors are what the server said; those before mean that it said nothing, or not all.
    if (error != QNetworkReply::NoError && error < QNetworkReply::ContentAccessDenied)
        return {};
    return {statusOf(reply), reply.readAll()};
}

std::unique_ptr<QHttpMultiPart> formOf(const QString &path)
{
    auto form = std::make_unique<QHttpMultiPart>(QHttpMultiPart::FormDataType);
    auto *file = new QFile(path, form.get());
    if (!file->open(QIODevice::ReadOnly))
        return nullptr;
    QHttpPart part;
    part.setRawHeader("Content-Disposition",
                      "form-data; name=\"file\"; filename=\"" + QUrl::toPercentEncoding(QFileInfo(path).fileName())
                          + '"');
    part.setRawHeader("Content-Type", "application/octet-stream");
    part.setBodyDevice(file);
    form->append(part);
    return form;
}

// What has come of a file. It is asked for the rest only, also after a break.
class Part
{
public:
    explicit Part(const FileTransfer &transfer) : file(transfer.localPath), transfer(transfer)
    {
        isUnwritten = !file.open(QIODevice::Append | QIODevice::Unbuffered);
    }

    void take(QNetworkReply &reply)
    {
        if (!fits && !begin(reply))
            return;
        const QByteArray bytes = reply.isOpen() ? reply.readAll() : QByteArray();
        if (!resuming::append(file, bytes, reply))
            isUnwritten = true;
        if (isUnwritten)
            reply.abort();
        else if (transfer.progress && !bytes.isEmpty())
            transfer.progress(file.size(), std::max<qint64>(total, 0));
    }

    /// On the disk too, so that no power cut leaves less under the name that it gets.
    bool isWhole() { return fits && (total < 0 || file.size() == total) && fsync(file.handle()) == 0; }

    /// Whether the file is another one than that of which the part was.
    bool beginsAnew() { return std::exchange(isOfAnother, false) && file.resize(0); }

    QFile file;
    bool isUnwritten = false;

private:
    // Whether the answer goes on where the part ends. One that holds the whole file takes its place.
    bool begin(QNetworkReply &reply)
    {
        const resuming::Range range = resuming::rangeOf(reply);
        // No page with an error takes the place of what has come.
        const bool isPage = range.start == 0 && file.size() > 0 && isErrorPage(reply.peek(64).toStdString());
        if (range.start == 0 && !isPage)
            file.resize(0);
        total = range.total;
        fits = range.start == file.size();
        isOfAnother = !fits && file.size() > 0 && resuming::isOfAnother(reply);
        if (fits)
            return true;
        if (isOfAnother)
            reply.abort(); // from here on the part may be gone
        else
            reply.setReadBufferSize(0); // the words of a refusal are wanted whole
        return false;
    }

    const FileTransfer &transfer;
    qint64 total = -1;
    bool fits = false;
    bool isOfAnother = false;
};

}

HttpExchange &HttpExchange::instance()
{
    static HttpExchange exchange;
    return exchange;
}

HttpExchange::HttpExchange() : queue(std::make_unique<WorkQueue>("messaging network"))
{
    queue->sync([this] { network = std::make_unique<QNetworkAccessManager>(); });
    // Threads get no more events once the application is gone, so this one has to end before.
    qAddPostRoutine([] { instance().stop(); });
}

void HttpExchange::stop()
{
    if (isStopping.exchange(true))
        return;
    queue->sync([this] {
        for (auto *reply : network->findChildren<QNetworkReply *>())
            reply->abort();
    });
    const std::unique_lock lock(senders);
    queue->sync([this] { network.reset(); });
    queue.reset();
}

HttpReply HttpExchange::send(const QNetworkRequest &request, const QByteArray &method, const QByteArray &body,
                             const std::stop_token &cancel)
{
    return run(request, cancel,
               [&](const auto &prepared) { return network->sendCustomRequest(prepared, method, body); });
}

HttpReply HttpExchange::upload(QNetworkRequest request, const FileTransfer &file)
{
    // The form names its own type.
    request.setHeader(QNetworkRequest::ContentTypeHeader, {});
    request.setRawHeader("Connection", "close");
    return run(request, file.cancel, [&](const QNetworkRequest &prepared) -> QNetworkReply * {
        std::unique_ptr<QHttpMultiPart> form = formOf(file.localPath);
        if (!form)
            return nullptr;
        QNetworkReply *reply = networkForOneFile()->post(prepared, form.get());
        form.release()->setParent(reply);
        QObject::connect(reply, &QNetworkReply::uploadProgress, reply, [reply, &file](qint64 done, qint64 total) {
            if (file.progress && done > 0)
                file.progress(done, std::max<qint64>(total, 0));
            if (done > 0 && done == total)
                QTimer::singleShot(500, reply, [=] { emit reply->uploadProgress(done, total); });
        });
        return reply;
    });
}

HttpReply HttpExchange::download(const QNetworkRequest &request, const FileTransfer &file)
{
    Part part(file);
    const auto start = [&](QNetworkRequest prepared) {
        resuming::askForRest(prepared, part.file);
        QNetworkReply *reply = networkForOneFile()->get(prepared);
        reply->setReadBufferSize(pieceBytes);
        const auto take = [reply, &part] { part.take(*reply); };
        QObject::connect(reply, &QNetworkReply::readyRead, reply, take);
        QObject::connect(reply, &QNetworkReply::finished, reply, take);
        return reply;
    };
    if (part.isUnwritten)
        return {.fileFailed = true};
    HttpReply result = run(request, file.cancel, start);
    if (part.beginsAnew())
        result = run(request, file.cancel, start);
    // On a full disk the part would leave no room for anything else.
    if (part.isUnwritten || (part.file.size() == 0 && !result.isSuccess()))
        part.file.remove();
    if (part.isUnwritten)
        return {.fileFailed = true};
    return result.isSuccess() && !part.isWhole() ? HttpReply() : result;
}

// A manager has six connections to a host. Files that held them all would keep everything else waiting.
QNetworkAccessManager *HttpExchange::networkForOneFile()
{
    auto *own = new QNetworkAccessManager(network.get());
    QObject::connect(own, &QNetworkAccessManager::finished, own, &QObject::deleteLater);
    return own;
}

HttpReply HttpExchange::run(QNetworkRequest request, const std::stop_token &cancel, const Start &start)
{
    const std::shared_lock lock(senders);
    if (isStopping || cancel.stop_requested())
        return {};
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    request.setAttribute(QNetworkRequest::ConnectionCacheExpiryTimeoutSecondsAttribute, NetworkState::secondsKept);
    const auto answer = std::make_shared<std::promise<HttpReply>>();
    const auto running = std::make_shared<QPointer<QNetworkReply>>();
    std::future<HttpReply> result = answer->get_future();
    queue->async([&, answer, running] {
        QNetworkReply *reply = isStopping ? nullptr : start(request);
        if (!reply)
            return answer->set_value({.fileFailed = !isStopping});
        *running = reply;
        const auto isTooLong = std::make_shared<bool>(false);
        QObject::connect(reply, &QNetworkReply::readyRead, reply, [reply, isTooLong] {
            *isTooLong = reply->bytesAvailable() > mostBytes;
            if (*isTooLong)
                reply->abort();
        });
        QObject::connect(reply, &QNetworkReply::requestSent, reply, [reply] { reply->setProperty("isSent", true); });
        QObject::connect(reply, &QNetworkReply::finished, reply, [reply, answer, isTooLong] {
            HttpReply whole = *isTooLong ? HttpReply() : resultOf(*reply);
            whole.isLost = whole.status == 0 && reply->property("isSent").toBool();
            // Nothing may reach for what the caller holds once it goes on.
            reply->disconnect(reply);
            reply->deleteLater();
            answer->set_value(whole);
        });
    });
    const std::stop_callback abort(cancel, [&] {
        queue->async([running] {
            if (*running)
                (*running)->abort();
        });
    });
    return result.get();
}
