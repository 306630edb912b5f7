#include "service/tutoring/TutoringChannel.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QUuid>

namespace service {
namespace {

// Engine.IO packets begin with one digit; a message (4) carries a Socket.IO packet that begins with another.
constexpr QChar Open = '0', Close = '1', Ping = '2', Pong = '3';
const QString Connected = "40", Event = "42";

QString compact(const QJsonDocument &document) { return QString::fromUtf8(document.toJson(QJsonDocument::Compact)); }

}

TutoringChannel::~TutoringChannel()
{
    for (const auto &[socket, client] : clients)
        socket->disconnect(this);
}

void TutoringChannel::add(std::unique_ptr<QWebSocket> socket)
{
    QWebSocket *client = socket.get();
    connect(client, &QWebSocket::textMessageReceived, this,
            [=, this](const QString &packet) { receive(client, packet); });
    connect(client, &QWebSocket::disconnected, this, [=, this] {
        client->deleteLater();
        clients[client].socket.release();
        clients.erase(client);
    });
    clients[client].socket = std::move(socket);

    const QJsonObject handshake{{"sid", QUuid::createUuid().toString(QUuid::Id128)},
                                {"upgrades", QJsonArray()},
                                {"pingInterval", 25000},
                                {"pingTimeout", 60000}};
    client->sendTextMessage(Open + compact(QJsonDocument(handshake)));
    client->sendTextMessage(Connected);
}

void TutoringChannel::receive(QWebSocket *client, const QString &packet)
{
    if (packet.startsWith(Ping))
        client->sendTextMessage(Pong + packet.sliced(1));
    if (packet.startsWith(Close))
        client->close();
    if (!packet.startsWith(Event))
        return;
    const QJsonArray event = QJsonDocument::fromJson(packet.sliced(2).toUtf8()).array();
    if (event[0] != "login")
        return;
    const QString uid = event[1].toVariant().toString();
    clients[client].uid = uid;
    const auto missed = undelivered.extract(uid);
    send(uid, {{"type", "20"}, {"login_uid", uid}});
    if (missed)
        send(uid, missed.mapped());
}

void TutoringChannel::send(const QString &uid, const QJsonObject &message)
{
    const QString packet = Event + compact(QJsonDocument(QJsonArray{"new_msg", message}));
    undelivered[uid] = message;
    for (const auto &[socket, client] : clients) {
        if (client.uid == uid) {
            socket->sendTextMessage(packet);
            forget(uid);
        }
    }
}

void TutoringChannel::cut()
{
    for (const auto &[socket, client] : std::exchange(clients, {})) {
        socket->disconnect(this);
        socket->abort();
    }
}

}
