#pragma once

#include "media/LostPath.h"
#include "messaging/base/Clock.h"
#include "messaging/xmpp/StanzaReader.h"
#include "messaging/xmpp/XMPPZIPCompressor.h"

#include <QSslSocket>

/// Why a stream has ended; without a text when it was told to.
struct XMPPStreamError {
    /// Rules of reconnection hang on these, and on the text of a refusal, which is therefore never translated.
    enum Code { None = 0, Busy = 1, Other = 2, Stuck = 3, HostNotFound = 8 };
    static constexpr char refused[] = "Connection refused";

    Code code = None;
    QString description = {};
};

/// One TCP connection that carries elements: in the clear at first, then perhaps in TLS, then perhaps compressed.
class XMPPWire : public QObject
{
    Q_OBJECT

public:
    explicit XMPPWire(QObject *parent);

    void connectTo(const QString &host, quint16 port);
    /// Begins the stream, or begins it anew; what the server answers is read as a new document.
    void openStream(const QString &domain);
    /// The certificate must be made out to the domain, by an authority of the system or of the file.
    void secure(const QString &domain, const QString &authorityFile);
    void compress() { compressor.emplace(); }
    bool isEncrypted() const { return socket.isEncrypted(); }

    void write(const QByteArray &bytes);
    /// Sends a space whenever nothing was sent for so long; not at all without a positive interval.
    void keepAlive(Clock::Duration interval);

    /// Says goodbye after what is queued, tells nothing more, and deletes itself.
    void close();

    quint64 numberOfBytesSent = 0, numberOfBytesReceived = 0;

signals:
    void connected();
    void secured();
    void received(const XMPPElement &element);
    /// Once.
    void failed(const XMPPStreamError &error);

private:
    void read();
    void take(const QByteArray &bytes);
    void fail(const XMPPStreamError &error);
    void keepAliveWhenIdle();
    void watch();

    QSslSocket socket{this};
    StanzaReader reader;
    std::optional<XMPPZIPCompressor> compressor;
    bool isOver = false;
    StuckLink link;

    Alarm alarm{this};
    Clock::Duration keepAliveInterval{}, lastWritten{};
};
