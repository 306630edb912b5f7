#include "messaging/config/HttpExchange.h"

#include "messaging/base/CPLogServer.h"

#include <QCoreApplication>
#include <QNetworkReply>

#include <future>

namespace {

/// Far above every answer of the service.
constexpr qint64 mostBytes = 16 << 20;

HttpReply resultOf(QNetworkReply &reply)
{
    const QNetworkReply::NetworkError error = reply.error();
    if (error != QNetworkReply::NoError)
        qCInfo(chirpa, "%s: %s", qPrintable(reply.url().path()), qPrintable(reply.errorString()));
    if (error == QNetworkReply::OperationCanceledError)
        return {0, {}, reply.bytesAvailable() <= mostBytes};
    // From here on errors are what the server said; those before mean that it said nothing, or not all.
    if (error != QNetworkReply::NoError && error < QNetworkReply::ContentAccessDenied)
        return {};
    return {reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply.readAll()};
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
    isStopping = true;
    queue->sync([this] {
        for (auto *reply : network->findChildren<QNetworkReply *>())
            reply->abort();
    });
    const std::unique_lock lock(senders);
    queue->sync([this] { network.reset(); });
    queue.reset();
}

HttpReply HttpExchange::send(const QNetworkRequest &request, const QByteArray &method, const QByteArray &body)
{
    const HttpReply reply = sendOnce(request, method, body);
    return reply.timedOut ? sendOnce(request, method, body) : reply;
}

HttpReply HttpExchange::sendOnce(const QNetworkRequest &request, const QByteArray &method, const QByteArray &body)
{
    const std::shared_lock lock(senders);
    if (isStopping)
        return {};
    std::promise<HttpReply> answer;
    queue->async([&] {
        if (isStopping)
            return answer.set_value({});
        QNetworkRequest prepared = request;
        prepared.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
        QNetworkReply *reply = network->sendCustomRequest(prepared, method, body);
        QObject::connect(reply, &QNetworkReply::downloadProgress, reply, [reply](qint64 received) {
            if (received > mostBytes)
                reply->abort();
        });
        QObject::connect(reply, &QNetworkReply::finished, reply, [reply, &answer] {
            reply->deleteLater();
            answer.set_value(resultOf(*reply));
        });
    });
    return answer.get_future().get();
}
