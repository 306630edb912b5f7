#include "platform/device/PushClient.h"

#include "media/LostPath.h"
#include "platform/base/Configuration.h"
#include "platform/base/DeviceFacts.h"
#include "platform/base/LivingAddress.h"

#include <QCryptographicHash>
#include <QJsonDocument>
#include <QUrlQuery>

using namespace std::chrono_literals;

namespace {

constexpr quint64 largestPush = 64 * 1024;
constexpr auto firstScreen = 300ms; // the first web socket sets up TLS, and no screen should wait for that

}

PushClient::PushClient(QObject *parent, std::chrono::seconds patience) : QObject(parent), patience(patience)
{
    retry.setSingleShot(true);
    connect(&retry, &QTimer::timeout, this, &PushClient::open);
}

PushClient::~PushClient()
{
    if (socket)
        socket->disconnect(this);
}

void PushClient::makeSocket()
{
    socket = std::make_unique<QWebSocket>();
    socket->setMaxAllowedIncomingMessageSize(largestPush);
    connect(socket.get(), &QWebSocket::disconnected, this, [this] { retry.start(spread(5s)); });
    connect(socket.get(), &QWebSocket::textMessageReceived, this, &PushClient::read);
    connect(socket.get(), &QWebSocket::connected, this, [this] {
        retry.stop();
        // The feed may be silent for days, and nobody would see that the machine has slept or has another network.
        noticeLostPath(int(socket->findChild<QAbstractSocket *>()->socketDescriptor()), patience);
        emit registered(QCryptographicHash::hash(device::identifier().toUtf8(), QCryptographicHash::Sha256));
    });
    // A refused handshake leaves the socket waiting.
    connect(socket.get(), qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), socket.get(), &QWebSocket::abort,
            Qt::QueuedConnection);
}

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
    QTimer::singleShot(firstScreen, this, &PushClient::open);
}

void PushClient::open()
{
    if (!socket)
        makeSocket();
    retry.start(patience);
    socket->open(address);
    addresses::hurry(*socket, address);
}

void PushClient::read(const QString &text)
{
    const QJsonDocument payload = QJsonDocument::fromJson(text.toUtf8());
    if (payload.isObject())
        emit received(payload.toVariant().toMap());
}
