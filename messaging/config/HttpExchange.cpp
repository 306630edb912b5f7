#include "messaging/config/HttpExchange.h"

#include "messaging/base/CPLogServer.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QHttpMultiPart>
#include <QNetworkReply>
#include <QPointer>
#include <QSaveFile>

#include <future>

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

void report(QNetworkReply *reply, void (QNetworkReply::*signal)(qint64, qint64), const FileTransfer &file)
{
    QObject::connect(reply, signal, reply, [&file](qint64 done, qint64 total) {
        if (file.progress && done > 0)
            file.progress(done, std::max<qint64>(total, 0));
    });
}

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
        report(reply, &QNetworkReply::uploadProgress, file);
        return reply;
    });
}

HttpReply HttpExchange::download(const QNetworkRequest &request, const FileTransfer &file)
{
    std::optional<QSaveFile> target;
    HttpReply result = run(request, file.cancel, [&](const QNetworkRequest &prepared) -> QNetworkReply * {
        if (!target.emplace(file.localPath).open(QIODevice::WriteOnly))
            return nullptr;
        target->moveToThread(nullptr);
        QNetworkReply *reply = networkForOneFile()->get(prepared);
        reply->setReadBufferSize(pieceBytes);
        const auto save = [reply, &target] {
            if (statusOf(*reply) / 100 != 2)
                reply->setReadBufferSize(0);
            else if (reply->isOpen() && target->write(reply->readAll()) < 0)
                reply->abort();
        };
        QObject::connect(reply, &QNetworkReply::readyRead, reply, save);
        QObject::connect(reply, &QNetworkReply::finished, reply, save);
        report(reply, &QNetworkReply::downloadProgress, file);
        return reply;
    });
    if (target && (target->error() != QFile::NoError || (result.isSuccess() && !target->commit())))
        result = {.fileFailed = true};
    return result;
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
        QObject::connect(reply, &QNetworkReply::finished, reply, [reply, answer, isTooLong] {
            const HttpReply whole = *isTooLong ? HttpReply() : resultOf(*reply);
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
