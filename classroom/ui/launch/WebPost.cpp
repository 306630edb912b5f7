/*
 * Posts a body to a web address and reports the outcome through done. An HTTP reply keeps its
 * status and body even when the status is an error, while a refused address or a broken connection
 * gives status 0. Each call has its own network manager as a child of the asker, so deleting the
 * asker also drops the request and done is not called.
 */
#include "classroom/ui/launch/WebPost.h"

#include "platform/base/Configuration.h"

#include <QCoreApplication>
#include <QNetworkAccessManager>
#include <QNetworkReply>

void WebPost::send(QObject *asker, std::function<void(const Answer &)> done) const
{
    constexpr qint64 longestAnswer = 1 << 20;
    if (!configuration::isWebAddress(url)) {
        // Queued, so that done runs after send() has returned, as it does for a real reply.
        QMetaObject::invokeMethod(
            asker,
            [done] {
                done({0, {}, "not a web address"});
            },
            Qt::QueuedConnection);
        return;
    }
    QNetworkRequest request(configuration::secured(url));
    request.setHeader(QNetworkRequest::ContentTypeHeader, type);
    request.setTransferTimeout(int(timeout.count()));
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
    auto *network = new QNetworkAccessManager(asker);
    // An asker may stay for good, but Qt's network ends with the application.
    QObject::connect(QCoreApplication::instance(), &QObject::destroyed, network, [network] { delete network; });
    QNetworkReply *reply = network->post(request, body);
    // An abort also ends in finished, with an error that counts as broken below, so an answer over
    // 1 MiB arrives as status 0 without a body.
    QObject::connect(reply, &QNetworkReply::readyRead, reply, [reply] {
        if (reply->bytesAvailable() > longestAnswer)
            reply->abort();
    });
    QObject::connect(reply, &QNetworkReply::finished, asker, [=] {
        network->deleteLater();
        // Codes below ContentAccessDenied mean that the network or a proxy failed. From there on
        // the server has answered: a 404 goes on with its status and body.
        const bool broke = reply->error() && reply->error() < QNetworkReply::ContentAccessDenied;
        if (broke)
            return done({0, {}, reply->errorString()});
        done({reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->readAll(),
              reply->errorString()});
    });
}
