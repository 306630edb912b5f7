#pragma once

#include "service/base/Request.h"
#include "service/base/Response.h"

#include <QAbstractHttpServer>
#include <QPointer>
#include <QTcpSocket>
#include <QWebSocket>

#include <functional>

namespace service {

inline const Response NotFound{404, "<html><body>There is nothing here.</body></html>", "text/html"};

using Handler = std::function<Response(const Request &)>;
using SocketHandler = std::function<void(std::unique_ptr<QWebSocket>)>;

/// Hands each request to the handler of its path, records it, and fails where it was told to.
class HttpServer : public QAbstractHttpServer
{
public:
    HttpServer();

    /// A path that ends in "/" stands for everything below it; the longest path that fits is taken.
    QMap<QString, Handler> handlers;
    QMap<QString, SocketHandler> socketHandlers;

    QList<Request> requests;
    QMap<QString, QList<Failure>> failuresToCome;
    QMap<QString, Failure> failures;

protected:
    bool handleRequest(const QHttpServerRequest &request, QTcpSocket *socket) override;
    void missingHandler(const QHttpServerRequest &request, QTcpSocket *socket) override;

private:
    std::optional<Failure> nextFailure(const QString &path);
    void fail(const Request &request, const Failure &failure, QTcpSocket *socket);
    Response answer(const Request &request) const;
    void acceptSockets();
};

/// The path as the operations name it: without the "/v1" that the main interface has before it.
QString operationPath(const QString &path);

}
