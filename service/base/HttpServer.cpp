/*
 * Serves HTTP requests and web sockets by path, and can fail on demand. handleRequest() turns away
 * other sites, records the request, and then either plays the failure set for the path or sends
 * what the handler answers. A web socket passes there first, only to be allowed or refused, and
 * reaches its handler through acceptSockets() once it is open.
 */
#include "service/base/HttpServer.h"

#include <QHttpServerRequest>
#include <QRegularExpression>
#include <QTimer>

namespace service {
namespace {

constexpr int MostRequests = 1000;

template <typename Found>
Found forPath(const QMap<QString, Found> &table, QString path)
{
    // Shortens the path a step at a time: "/a/b" is tried, then "/a/", then "/". When nothing is
    // left, the table gives a default value, which for handlers is an empty function.
    while (!path.isEmpty() && !table.contains(path))
        path = path.first(path.lastIndexOf('/', path.endsWith('/') ? -2 : -1) + 1);
    return table.value(path);
}

void send(QTcpSocket &socket, const Response &response, int parts = 1)
{
    const QByteArray range = response.range.isEmpty() ? "" : "\r\nContent-Range: " + response.range;
    const QByteArray changed = response.changed.isEmpty() ? "" : "\r\nLast-Modified: " + response.changed;
    // Content-Length names the whole body even when parts is 2. Of 10 bytes only 5 are then sent,
    // and the client can tell that the rest is lacking.
    socket.write("HTTP/1.1 " + QByteArray::number(response.status) + " \r\nContent-Type: " + response.type + range
                 + changed + "\r\nContent-Length: " + QByteArray::number(response.body.size()) + "\r\n\r\n"
                 + response.body.first(response.body.size() / parts));
}

// The break comes once the half has arrived: a client that has seen nothing of an answer asks again by itself.
void sendHalf(QTcpSocket &socket, const Response &response)
{
    send(socket, response, 2);
    // The socket is also the timer's context, so if it is destroyed within the 200 milliseconds
    // the call is dropped and the reference is not used.
    QTimer::singleShot(200, &socket, [&socket] { socket.disconnectFromHost(); });
}

// Any web site can make a browser ask this machine: under a name of the site's own that leads here, from a script, or
// as a picture. Such a page may show our files, as a question does, and nothing else.
bool isFromAnotherSite(const Request &request)
{
    static const QRegularExpression loopback(R"(^(127(\.\d+){3}|localhost|\[::1\])(:\d+)?$)");
    const QString host = request.headers["host"], origin = request.headers["origin"];
    if (!loopback.match(host).hasMatch() || (!origin.isEmpty() && origin != "http://" + host))
        return true;
    // Browsers send "cross-site" or "same-site" for pages from elsewhere. "same-origin", "none"
    // and clients without the header pass.
    static const QRegularExpression shown("^/($|(pictures|pages|books|files|documents|lessons)/)");
    return request.headers["sec-fetch-site"].endsWith("-site") && !shown.match(request.path).hasMatch();
}

void cut(QTcpSocket &socket)
{
    // Promises 1000 bytes and sends 10, so the client is left with JSON that breaks off.
    socket.write("HTTP/1.1 200 \r\nContent-Type: application/json\r\nContent-Length: 1000\r\n\r\n{\"err_no\":");
    socket.disconnectFromHost();
}

}

// Drops three characters and keeps the slash, so "/v1/user" becomes "/user".
QString operationPath(const QString &path) { return path.startsWith("/v1/") ? path.sliced(3) : path; }

HttpServer::HttpServer()
{
    connect(this, &QAbstractHttpServer::newWebSocketConnection, this, &HttpServer::acceptSockets);
}

bool HttpServer::handleRequest(const QHttpServerRequest &http, QTcpSocket *socket)
{
    // Before a web socket begins, its request comes here and must get no answer.
    const Request request = parse(http);
    // Returning false passes the request on to missingHandler(), which answers 404.
    if (request.headers["upgrade"].toLower() == "websocket")
        return !isFromAnotherSite(request) && forPath(socketHandlers, request.path);
    if (isFromAnotherSite(request)) {
        send(*socket, {403, "This service answers only its own clients and pages.", "text/plain"});
        return true;
    }
    // Refused requests and web sockets are not recorded, but those about to fail are.
    requests.append(request);
    if (requests.size() > MostRequests)
        requests.removeFirst();

    if (const auto failure = nextFailure(operationPath(request.path))) {
        fail(request, *failure, socket);
        return true;
    }
    send(*socket, answer(request));
    if (request.headers["connection"].toLower() == "close")
        socket->disconnectFromHost(); // nginx waits for that
    return true;
}

// Cut and Silence never run the handler. HangUp and Half do, so what the request changes is kept
// although the client gets no full answer.
void HttpServer::fail(const Request &request, const Failure &failure, QTcpSocket *socket)
{
    switch (failure.kind) {
    case Failure::Kind::Answer: return send(*socket, failure.response);
    case Failure::Kind::Cut: return cut(*socket);
    case Failure::Kind::HangUp: answer(request); return socket->disconnectFromHost();
    case Failure::Kind::Half: return sendHalf(*socket, answer(request));
    case Failure::Kind::Silence: return;
    // The lambda copies request and failure, because both references are gone when it runs. The
    // handler itself runs only after the delay.
    case Failure::Kind::Slow: QTimer::singleShot(failure.delay, socket, [=, this] { send(*socket, answer(request)); });
    }
}

void HttpServer::missingHandler(const QHttpServerRequest &, QTcpSocket *socket) { send(*socket, NotFound); }

std::optional<Failure> HttpServer::nextFailure(const QString &path)
{
    // Failures set to come are used up one for each request, in order, before the lasting one for
    // the path applies.
    if (auto &next = failuresToCome[path]; !next.isEmpty())
        return next.takeFirst();
    if (failures.contains(path))
        return failures[path];
    return std::nullopt;
}

Response HttpServer::answer(const Request &request) const
{
    const Handler handler = forPath(handlers, operationPath(request.path));
    return handler ? handler(request) : NotFound;
}

void HttpServer::acceptSockets()
{
    while (hasPendingWebSocketConnections()) {
        auto socket = nextPendingWebSocketConnection();
        // Socket paths are looked up as they are, without removing "/v1".
        if (const auto handler = forPath(socketHandlers, socket->requestUrl().path()))
            handler(std::move(socket));
    }
}

}
