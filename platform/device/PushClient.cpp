#include "platform/device/PushClient.h"

#include "platform/base/Configuration.h"
#include "platform/base/DeviceFacts.h"

#include <QCryptographicHash>
#include <QJsonDocument>
#include <QUrlQuery>

using namespace std::chrono_literals;

namespace {

constexpr quint64 largestPush = 64 * 1024;

}

PushClient::PushClient(QObject *parent) : QObject(parent)
{
    socket.setMaxAllowedIncomingMessageSize(largestPush);
    retry.setSingleShot(true);
    retry.setInterval(5s);
    connect(&retry, &QTimer::timeout, this, &PushClient::open);
    connect(&socket, &QWebSocket::disconnected, &retry, qOverload<>(&QTimer::start));
    connect(&socket, &QWebSocket::textMessageReceived, this, &PushClient::read);
    connect(&socket, &QWebSocket::connected, this, [this] {
        emit registered(QCryptographicHash::hash(device::identifier().toUtf8(), QCryptographicHash::Sha256));
    });
    // A refused handshake leaves the socket waiting.
    connect(&socket, qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), &socket, &QWebSocket::abort,
            Qt::QueuedConnection);
}

PushClient::~PushClient() { socket.disconnect(this); }

void PushClient::start(const QUrl &server, const QString &key)
{
    if (!configuration::allows(server)) {
        qWarning("Pushes may not come from %s", qPrintable(server.host()));
        return;
    }
    address = server;
    address.setScheme(server.scheme() == "https" ? "wss" : "ws");
    address.setPath("/push");
    QUrlQuery query;
    query.addQueryItem("key", key);
    address.setQuery(query);
    open();
}

void PushClient::open() { socket.open(address); }

void PushClient::read(const QString &text)
{
    const QJsonDocument payload = QJsonDocument::fromJson(text.toUtf8());
    if (payload.isObject())
        emit received(payload.toVariant().toMap());
}
