#pragma once

#include "messaging/xmpp/SaslLogin.h"
#include "messaging/xmpp/XMPPWire.h"

/// A stream to the chat server, from the connect through TLS, compression, password and resource to the stanzas. Each
/// connect starts afresh. It knows nothing of accounts or of trying again, and lives on one thread.
class XMPPStream : public QObject
{
    Q_OBJECT

public:
    enum class State { Disconnected, Connecting, Negotiating, Ready, Authenticating, Authenticated };

    /// Used where the server or the password needs it, wherever the server offers it, or without exception.
    enum class Tls { IfNeeded, IfOffered, Always };

    struct Options {
        Tls tls = Tls::IfNeeded;
        QString authorityFile = {};
        bool wantsCompression = false;
    };

    /// Only while it is disconnected. It has a minute for each answer of the server; for the connect as long as is
    /// given, or as long as the system tries.
    [[nodiscard]] std::optional<XMPPStreamError> connectWithTimeout(std::optional<Clock::Duration> timeout);
    /// When it is ready.
    void authenticate(const QString &password);
    /// Without a signal of its end; what is queued still goes out.
    void disconnectAfterSending();

    /// False unless it is authenticated.
    bool send(const XMPPElement &stanza);
    void setKeepAliveInterval(Clock::Duration interval);

    State state() const { return current; }
    quint64 numberOfBytesSent() const { return wire ? wire->numberOfBytesSent : 0; }
    quint64 numberOfBytesReceived() const { return wire ? wire->numberOfBytesReceived : 0; }

    QString hostName;
    quint16 hostPort = 0;
    /// The server may give it another resource.
    XMPPJID myJID;
    Options options;

signals:
    void stateChanged(XMPPStream::State now, XMPPStream::State before);
    /// Ready for the password.
    void didConnect();
    void didAuthenticate();
    /// The server has refused the password. The stream is disconnected.
    void didNotAuthenticate();
    void didReceiveStanza(const XMPPElement &stanza);
    /// A stream error; the end follows.
    void didReceiveError(const XMPPElement &error);
    void didDisconnect(const XMPPStreamError &error);

private:
    using Step = void (XMPPStream::*)(const XMPPElement &);

    void setState(State state);
    void receive(const XMPPElement &element);
    void await(Step step);
    void ask(const XMPPElement &request, Step step);
    void open();
    void end(const XMPPStreamError &error);
    void giveUp(const QString &why) { end({XMPPStreamError::Other, why}); }

    void takeFeatures(const XMPPElement &offered);
    bool needsTls() const;
    void takeTlsAnswer(const XMPPElement &answer);
    void takeCompressionAnswer(const XMPPElement &answer);
    void goOnWithFeatures();
    QString mechanism() const;
    void takeSaslAnswer(const XMPPElement &answer);
    void takeBindAnswer(const XMPPElement &answer);
    void takeSessionAnswer(const XMPPElement &answer);

    State current = State::Disconnected;
    /// It ends by itself once it is closed.
    XMPPWire *wire = nullptr;
    /// Who takes the next element while the stream negotiates.
    Step nextStep = nullptr;
    Alarm patience{this};

    XMPPElement features;
    std::optional<SaslLogin> sasl;
    bool isCompressed = false;
    bool isPasswordAccepted = false;
};
