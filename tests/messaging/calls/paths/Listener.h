#pragma once

#include "messaging/calls/description/CallPath.h"
#include "messaging/calls/sockets/Endpoint.h"
#include "tests/support/ScriptedPeer.h"

#include <QNetworkDatagram>
#include <QUdpSocket>

/// A socket on loopback that keeps what comes, and says what a test tells it to.
struct Listener {
    Listener()
    {
        socket.bind(QHostAddress::LocalHost);
        QObject::connect(&socket, &QUdpSocket::readyRead, [this] {
            while (socket.hasPendingDatagrams()) {
                const QNetworkDatagram datagram = socket.receiveDatagram();
                lastSender = quint16(datagram.senderPort());
                heard << datagram.data();
                if (onHeard)
                    onHeard(datagram.data());
            }
        });
    }

    quint16 port() const { return socket.localPort(); }
    void send(const QByteArray &bytes, quint16 to) { socket.writeDatagram(bytes, QHostAddress::LocalHost, to); }
    void answer(const char *hex) { send(QByteArray::fromHex(hex), lastSender); }

    qsizetype count(const char *hex) const { return heard.count(QByteArray::fromHex(hex)); }
    [[nodiscard]] bool hears(const char *hex)
    {
        return waitFor([&] { return count(hex) > 0; });
    }

    CPCandidate candidate() const { return {.ip = "127.0.0.1", .port = QString::number(port())}; }

    QUdpSocket socket;
    QByteArrayList heard;
    quint16 lastSender = 0;
    std::function<void(const QByteArray &)> onHeard;
};
