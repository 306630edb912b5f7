/*
 * Sends datagrams to one fixed remote end and hands on those that come from it or from its
 * aliases, as Qt's readyRead signal announces them. A socket needs a successful bind or adopt
 * first; until then send drops what it is given.
 */
#include "messaging/calls/sockets/CallSocket.h"

#include <QNetworkProxy>

namespace {

constexpr std::size_t longestDatagram = 2048;
// Then the thread's other work has its turn, however fast datagrams come.
constexpr int readsAtOnce = 64;

}

CallSocket::CallSocket(const Endpoint &remote, Received received) : remote(remote), received(std::move(received))
{
    socket.setProxy(QNetworkProxy::NoProxy);
    QObject::connect(&socket, &QUdpSocket::readyRead, &socket, [this] { read(); });
}

bool CallSocket::bind(const Endpoint &local)
{
    // An IPv4 socket cannot reach an IPv6 address, nor the other way round, so the wildcard
    // follows the remote end's family.
    const QHostAddress any =
        remote.address.protocol() == QHostAddress::IPv6Protocol ? QHostAddress::AnyIPv6 : QHostAddress::AnyIPv4;
    return socket.bind(local.isNull() ? any : local.address, local.port, QUdpSocket::DontShareAddress);
}

bool CallSocket::adopt(int descriptor, const QList<Endpoint> &others)
{
    aliases = others;
    return socket.setSocketDescriptor(descriptor, QUdpSocket::BoundState);
}

void CallSocket::send(media::ByteSpan datagram)
{
    if (socket.state() == QUdpSocket::BoundState)
        socket.writeDatagram(media::asText(datagram).data(), qint64(datagram.size()), remote.address, remote.port);
}

void CallSocket::read()
{
    char bytes[longestDatagram];
    Endpoint sender;
    int reads = 0;
    do {
        const qint64 size = socket.readDatagram(bytes, sizeof bytes, &sender.address, &sender.port);
        // Empty datagrams and failed reads, which give -1, are passed over but still count towards
        // the limit.
        if (size > 0 && (sender == remote || aliases.contains(sender)))
            received(media::asBytes({bytes, std::size_t(size)}));
    } while (++reads < readsAtOnce && socket.hasPendingDatagrams());
}

QHostAddress CallSocket::addressTowards(const Endpoint &remote)
{
    if (remote.isNull())
        return {};
    QUdpSocket socket;
    socket.setProxy(QNetworkProxy::NoProxy);
    // Connecting a UDP socket only has the system pick a route, and the local address comes with
    // it.
    socket.connectToHost(remote.address, remote.port);
    return socket.waitForConnected() ? socket.localAddress() : QHostAddress();
}
