#include "app/net/SocketIOClient.h"

#include "media/LostPath.h"
#include "platform/base/Configuration.h"
#include "platform/base/LivingAddress.h"
#include "platform/base/NetworkState.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

using namespace std::chrono_literals;

namespace {

constexpr auto connectTimeout = 20s;
constexpr auto lastWords = 40s; // the system delivers them at the latest when a break is as long ago as it was long
constexpr std::chrono::milliseconds longestDelay = 5s;
constexpr quint64 largestMessage = 1024 * 1024;

// A packet begins with a digit of Engine.IO; a message goes on with a digit of Socket.IO.
const QString ping = "2", handshakePacket = "0", pong = "3", connectMessage = "40", disconnectMessage = "41",
              eventMessage = "42";

}

SocketIOClient::SocketIOClient(QObject *parent) : QObject(parent)
{
    makeSocket();
    deadline.setSingleShot(true);
    retry.setSingleShot(true);
    heartbeat.setSingleShot(true);
    connect(&heartbeat, &QTimer::timeout, this, [this] {
        socket->sendTextMessage(ping);
        deadline.start(patience);
    });
    connect(&deadline, &QTimer::timeout, this, [this] { socket->abort(); });
    connect(&NetworkState::instance(), &NetworkState::pathLost, this, &SocketIOClient::connectAnew);
    connect(&retry, &QTimer::timeout, this, &SocketIOClient::connectToServer);
}

SocketIOClient::~SocketIOClient()
{
    socket->disconnect(this);
    if (former)
        former->disconnect(this);
}

void SocketIOClient::makeSocket()
{
    socket = std::make_unique<QWebSocket>();
    socket->setMaxAllowedIncomingMessageSize(largestMessage);
    socket->setMaxAllowedIncomingFrameSize(largestMessage); // a frame is read whole before its message is measured
    connect(socket.get(), &QWebSocket::textMessageReceived, this, &SocketIOClient::readPacket);
    connect(socket.get(), &QWebSocket::disconnected, this, &SocketIOClient::lost);
    // A refused handshake leaves the socket waiting.
    connect(socket.get(), qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), socket.get(), &QWebSocket::abort,
            Qt::QueuedConnection);
}

void SocketIOClient::open(const QUrl &server)
{
    if (!configuration::allows(server)) {
        qWarning("No connection to %s is allowed", qPrintable(server.host()));
        return;
    }
    address = server;
    address.setScheme(server.scheme() == "https" ? "wss" : "ws");
    address.setPath("/socket.io/");
    address.setQuery("EIO=3&transport=websocket");
    connectToServer();
}

void SocketIOClient::close()
{
    address.clear();
    retry.stop();
    // Saying goodbye on a connection that is not there makes Qt warn.
    if (socket->isValid())
        socket->close();
    else
        socket->abort();
    if (former) {
        former->disconnect(this);
        former->abort();
    }
}

void SocketIOClient::send(const QString &event, const QJsonArray &arguments)
{
    QJsonArray message = arguments;
    message.prepend(event);
    socket->sendTextMessage(eventMessage + QJsonDocument(message).toJson(QJsonDocument::Compact));
}

void SocketIOClient::connectToServer()
{
    deadline.start(connectTimeout);
    socket->open(address);
    addresses::hurry(*socket, address);
}

// A teacher or a bill may have been told to the old connection during a break, and nobody tells it again.
void SocketIOClient::connectAnew()
{
    if (!isConnected)
        return socket->abort();
    if (former) // which may be speaking
        former.release()->deleteLater();
    former = std::move(socket);
    former->disconnect(this);
    heardOnce.clear();
    connect(former.get(), &QWebSocket::textMessageReceived, this, [this, from = former.get()](const QString &packet) {
        if (packet.startsWith(eventMessage))
            readEvent(packet, from);
    });
    QTimer::singleShot(lastWords, former.get(), &QWebSocket::abort);
    // A server that knows one connection of each student forgets him with the end of any: he signs in again. Where the
    // address has gone it hears of no end, and waits for the next ping first.
    for (const std::chrono::milliseconds end : {lastWords + 0ms, heartbeat.intervalAsDuration() + patience})
        QTimer::singleShot(end + 1s, this, [this] {
            if (isConnected)
                emit connected();
        });
    makeSocket();
    lost();
}

void SocketIOClient::readPacket(const QString &packet)
{
    if (packet.startsWith(handshakePacket)) {
        readHandshake(packet.mid(1));
    } else if (packet.startsWith(pong) && heartbeat.interval() > 0) { // none counts before the handshake
        deadline.stop();
        heartbeat.start();
    } else if (packet.startsWith(connectMessage) && !isConnected) {
        isConnected = true;
        deadline.stop();
        delay = firstDelay;
        emit connected();
    } else if (packet.startsWith(disconnectMessage)) {
        socket->close();
    } else if (packet.startsWith(eventMessage)) {
        readEvent(packet, socket.get());
    }
}

void SocketIOClient::readEvent(const QString &packet, const QWebSocket *from)
{
    if (former && former->isValid()) {
        if (heardOnce.removeOne({from == former.get() ? socket.get() : former.get(), packet}))
            return;
        heardOnce.append({from, packet});
    }
    // The number of an acknowledgement may stand before the list.
    QJsonArray event = QJsonDocument::fromJson(packet.mid(packet.indexOf('[')).toUtf8()).array();
    if (!event.isEmpty()) {
        const QString name = event.takeAt(0).toString();
        emit received(name, event);
    }
}

void SocketIOClient::readHandshake(const QString &handshake)
{
    const QJsonObject settings = QJsonDocument::fromJson(handshake.toUtf8()).object();
    patience = std::chrono::milliseconds(std::max(1000, settings["pingTimeout"].toInt(60000)));
    heartbeat.start(std::max(100, settings["pingInterval"].toInt(25000)));
}

void SocketIOClient::lost()
{
    heartbeat.stop();
    deadline.stop();
    if (!address.isEmpty()) {
        retry.start(spread(delay));
        delay = std::min(delay * 2, longestDelay);
    }
    if (std::exchange(isConnected, false))
        emit disconnected();
}
