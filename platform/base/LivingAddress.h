#pragma once

#include <QHostAddress>

#include <functional>
#include <stop_token>

class QAbstractSocket;

/// A host may have several addresses, of which some are dead: often that of IPv6, beside a living one of IPv4. Each
/// would be waited for before the next is tried, for half a minute or longer. Here it is a quarter of a second.
namespace addresses {

/// The address that was first to take a connection; null when the host has only one, or when none took any. It waits.
QHostAddress living(const QString &host, quint16 port, std::stop_token stop);

/// For a socket that has just begun to connect to the host by name. Where another address is faster, `connectTo` begins
/// anew with that, and the socket tells of no failure.
void hurry(QAbstractSocket &socket, const QString &host, quint16 port, std::function<void(const QString &)> connectTo);

/// For a web socket that has just been opened. Host and certificate go by the name all the same.
void hurry(QObject &webSocket, const QUrl &address);

}
