/*
 * Gives tests a running LocalService and a way to ask it over HTTP. post() packs fields into a
 * multipart form and passes it to send(), which waits in an event loop and turns the reply into an
 * Answer. A test that signs in stores the token in the fixture, and later posts carry it.
 */
#pragma once

#include "service/LocalService.h"

#include <gtest/gtest.h>

#include <QHttpMultiPart>
#include <QJsonArray>
#include <QJsonDocument>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSignalSpy>

using Fields = QMap<QString, QString>;

// The status stays 0 if no HTTP response came, and error then tells why.
struct Answer {
    int status = 0;
    QNetworkReply::NetworkError error = QNetworkReply::NoError;
    QByteArray body;

    QJsonObject json() const { return QJsonDocument::fromJson(body).object(); }
    // Gives -1 also when the body is no JSON object or has no numeric err_no, so a broken answer
    // is not mistaken for number 0.
    int number() const { return json()["err_no"].toInt(-1); }
    QJsonValue results() const { return json()["results"]; }
};

/// A local service and a bare HTTP client to ask it.
struct ServiceTest : testing::Test {
    LocalService service;
    QNetworkAccessManager network;
    QString token;
    int patience = 30'000; // milliseconds

    /// Posts the fields, and the token of whoever signed in, as a client does.
    Answer post(const QString &path, Fields fields = {}) { return post(service, path, fields); }

    // The parameter hides the fixture's own service, so a test can ask a second one with the same
    // token.
    Answer post(const LocalService &service, const QString &path, Fields fields)
    {
        // A token among the fields wins, even an empty one, so a test can speak as somebody else.
        if (!token.isEmpty() && !fields.contains("token"))
            fields["token"] = token;
        auto *body = new QHttpMultiPart(QHttpMultiPart::FormDataType);
        for (auto field = fields.begin(); field != fields.end(); ++field)
            body->append(part("form-data; name=\"" + field.key() + "\"", field.value().toUtf8()));
        return send(service.address() + path, body);
    }

    Answer send(const QUrl &url, QHttpMultiPart *body = nullptr)
    {
        QNetworkRequest request(url);
        request.setTransferTimeout(patience);
        std::unique_ptr<QNetworkReply> reply(body ? network.post(request, body) : network.get(request));
        // The request reads the body while it is being sent, so the body must live as long as the
        // reply, which now deletes it.
        if (body)
            body->setParent(reply.get());
        // The transfer timeout ends a stalled request and emits finished after 30 s, so waiting up
        // to 60 s leaves room for that to be seen.
        QSignalSpy(reply.get(), &QNetworkReply::finished).wait(2 * patience);
        return {reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->error(),
                reply->isOpen() ? reply->readAll() : QByteArray()};
    }

    static QHttpPart part(const QString &disposition, const QByteArray &data)
    {
        QHttpPart part;
        part.setHeader(QNetworkRequest::ContentDispositionHeader, disposition);
        part.setBody(data);
        return part;
    }
};
