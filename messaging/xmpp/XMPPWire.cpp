#include "messaging/xmpp/XMPPWire.h"

#include "platform/base/LivingAddress.h"
#include "platform/base/NetworkState.h"

#include <QSslConfiguration>

using namespace std::chrono_literals;

namespace {

// What is read in one turn of the event loop, so that a flood leaves the queue time for what it has to send.
constexpr qsizetype readAtOnce = 64 << 10;
constexpr auto longestGoodbye = 10s;

XMPPStreamError errorOf(const QSslSocket &socket)
{
    switch (socket.error()) {
    case QAbstractSocket::ConnectionRefusedError: return {XMPPStreamError::Other, XMPPStreamError::refused};
    case QAbstractSocket::HostNotFoundError: return {XMPPStreamError::HostNotFound, socket.errorString()};
    default: return {XMPPStreamError::Other, socket.errorString()};
    }
}

}

XMPPWire::XMPPWire(QObject *parent) : QObject(parent)
{
    socket.setReadBufferSize(readAtOnce);
    connect(&socket, &QSslSocket::connected, this, [this] {
        socket.setSocketOption(QAbstractSocket::LowDelayOption, 1);
        noticeLostPath(int(socket.socketDescriptor()), 30s);
        watch();
        emit connected();
    });
    connect(&socket, &QSslSocket::encrypted, this, &XMPPWire::secured);
    connect(&socket, &QSslSocket::readyRead, this, &XMPPWire::read);
    // Later, because a connect may fail within the call.
    connect(
        &socket, &QSslSocket::errorOccurred, this,
        [this] {
            read(); // the server's last words tell why
            // Whatever else is connected hangs as well, and would swallow the question whether the account may return.
            if (numberOfBytesReceived > 0 && socket.error() == QAbstractSocket::SocketTimeoutError)
                emit NetworkState::instance().pathLost();
            fail(errorOf(socket));
        },
        Qt::QueuedConnection);
}

void XMPPWire::connectTo(const QString &host, quint16 port)
{
    socket.connectToHost(host, port);
    addresses::hurry(socket, host, port, [=, this](const QString &living) { socket.connectToHost(living, port); });
}

void XMPPWire::openStream(const QString &domain)
{
    reader = {};
    write("<?xml version='1.0'?><stream:stream xmlns='jabber:client' xmlns:stream='http://etherx.jabber.org/streams' "
          "version='1.0' to=\""
          + domain.toHtmlEscaped().toUtf8() + "\">");
}

void XMPPWire::secure(const QString &domain, const QString &authorityFile)
{
    reader = {}; // what came in the clear must not be taken for what comes encrypted
    if (!authorityFile.isEmpty()) {
        QSslConfiguration configuration = socket.sslConfiguration();
        configuration.addCaCertificates(QSslCertificate::fromPath(authorityFile));
        socket.setSslConfiguration(configuration);
    }
    socket.setPeerVerifyName(domain);
    socket.startClientEncryption();
}

void XMPPWire::write(const QByteArray &bytes)
{
    if (isOver || socket.state() != QAbstractSocket::ConnectedState)
        return;
    const auto block = compressor ? compressor->zip(bytes) : bytes;
    if (!block)
        return fail({XMPPStreamError::Other, "The stream cannot be compressed"});
    numberOfBytesSent += std::max<qint64>(socket.write(*block), 0);
    lastWritten = Clock::now();
}

void XMPPWire::keepAlive(Clock::Duration interval)
{
    keepAliveInterval = interval;
    if (interval > 0ms)
        keepAliveWhenIdle();
}

void XMPPWire::keepAliveWhenIdle()
{
    if (Clock::now() - lastWritten >= keepAliveInterval) {
        lastWritten = Clock::now();
        write(" ");
    }
    if (!isOver)
        alarm.set(lastWritten + keepAliveInterval - Clock::now(), [this] { keepAliveWhenIdle(); });
}

void XMPPWire::watch()
{
    QTimer::singleShot(link.pause(), &socket, [this] {
        if (isOver)
            return;
        if (!link.isStuck(int(socket.socketDescriptor())))
            return watch();
        emit NetworkState::instance().pathLost();
        fail({XMPPStreamError::Stuck, "The connection is stuck"});
    });
}

void XMPPWire::read()
{
    if (!socket.isReadable())
        return;
    const QByteArray block = socket.readAll();
    numberOfBytesReceived += block.size();
    if (!compressor)
        return take(block);
    for (qsizetype at = 0; at < block.size() && !isOver; at += XMPPZIPCompressor::pieceSize) {
        const auto bytes = compressor->unzip(block.mid(at, XMPPZIPCompressor::pieceSize));
        if (!bytes)
            return fail({XMPPStreamError::Other, "The server's compressed stream is damaged"});
        take(*bytes);
    }
}

void XMPPWire::take(const QByteArray &bytes)
{
    using Event = StanzaReader::Event;
    if (!isOver)
        reader.add(bytes);
    while (!isOver) {
        const Event event = reader.next();
        switch (event.kind) {
        case Event::NeedsMore: return;
        case Event::Opened: break;
        case Event::Stanza: emit received(event.element); break;
        case Event::Closed: return fail({XMPPStreamError::Other, "The server has closed the stream"});
        case Event::Malformed: return fail({XMPPStreamError::Other, "The server has sent what is no stanza"});
        case Event::TooLarge: return fail({XMPPStreamError::Other, "The server has sent too large a stanza"});
        }
    }
}

void XMPPWire::fail(const XMPPStreamError &error)
{
    if (std::exchange(isOver, true))
        return;
    // Not from within the socket's own signal, nor from within a write.
    alarm.set(0ms, [=, this] {
        socket.abort();
        emit failed(error);
    });
}

void XMPPWire::close()
{
    disconnect(this, nullptr, nullptr, nullptr);
    write("</stream:stream>");
    const bool hasMoreToSay = !std::exchange(isOver, true) && socket.state() == QAbstractSocket::ConnectedState;
    alarm.set(hasMoreToSay ? longestGoodbye : 0ms, [this] { deleteLater(); });
    if (!hasMoreToSay)
        return;
    connect(&socket, &QSslSocket::disconnected, this, &QObject::deleteLater);
    socket.disconnectFromHost();
}
