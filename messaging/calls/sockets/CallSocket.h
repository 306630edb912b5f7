#pragma once

#include "media/bytes.h"
#include "messaging/calls/sockets/Endpoint.h"

#include <QUdpSocket>

#include <functional>

/// A UDP socket that talks with one other end, and is deaf to everybody else.
class CallSocket
{
public:
    using Received = std::function<void(media::ByteSpan datagram)>;

    /// The callback must not end the socket.
    CallSocket(const Endpoint &remote, Received received);

    /// Port 0 is any free one; a null address is every address of the remote end's family.
    [[nodiscard]] bool bind(const Endpoint &local);
    /// Takes over a socket that is bound already. The remote end may also speak from those other addresses.
    [[nodiscard]] bool adopt(int descriptor, const QList<Endpoint> &aliases);

    /// Never waits: what the system has no room for is lost, as it may be anywhere on the way.
    void send(media::ByteSpan datagram);

    Endpoint local() const { return {socket.localAddress(), socket.localPort()}; }
    int descriptor() const { return int(socket.socketDescriptor()); }

    /// This machine's address on the way there; null when there is no way. Nothing is sent.
    static QHostAddress addressTowards(const Endpoint &remote);

private:
    void read();

    const Endpoint remote;
    const Received received;
    QList<Endpoint> aliases;
    QUdpSocket socket;
};
