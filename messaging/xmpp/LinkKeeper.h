#pragma once

#include "messaging/base/Shared.h"
#include "messaging/xmpp/XMPPManager.h"
#include "messaging/xmpp/XMPPStream.h"

#include <QSet>

/// Logs the stream in and keeps it so: it decides when and where to connect again, and has the link tell how it goes.
/// It lives on the link's queue; the three fields at the end of the public part may be read from any thread.
class LinkKeeper : public QObject
{
    Q_OBJECT

public:
    using LoginState = XMPPManager::LoginState;

    explicit LinkKeeper(XMPPManager &link);

    std::optional<CPError> login(const QString &jid, const QString &password, const QString &hostName, int hostPort);
    void loginAnew();
    void logoff();
    /// Ends the stream and every attempt, and tells nobody of a logoff.
    void stop();

    void scheduleReconnect();
    void tryReconnectWithHost(const std::optional<CPHostModel> &host);
    void didConnectionChanged(CPConnectionType now, CPConnectionType before);

    XMPPStream stream;
    CPConnectionType connectionType = CPConnectionType::WIFI;

    std::atomic<LoginState> loginState = LoginState::LoggedOut;
    std::atomic<XMPPStream::State> streamState = XMPPStream::State::Disconnected;
    Shared<XMPPJID> myJID;

signals:
    /// Before the link tells of the reconnection, and of the logoff.
    void reconnected();
    void loggedOff();

private:
    static constexpr std::chrono::seconds firstDelay{2};

    void finishLogoff();
    void reportLogin(const std::optional<CPError> &error);

    void streamChanged(XMPPStream::State now, XMPPStream::State before);
    void streamDidConnect();
    void streamDidAuthenticate();
    void streamDidReceiveError(const XMPPElement &error);
    void streamDidDisconnect(const XMPPStreamError &error);

    bool hasNetwork() const { return connectionType != CPConnectionType::None; }
    std::optional<XMPPStreamError> startStream(std::optional<Clock::Duration> timeout);
    void connectWithHost(const std::optional<CPHostModel> &host);
    void reconnect();
    void takeHost(const CPHostModel &host);
    void withNextHost(std::function<void(const std::optional<CPHostModel> &)> use);
    void moveToNextHost();
    void reconnectAfterTimeInterval(Clock::Duration interval, bool updateServer);
    void reconnectLater(bool updateServer);
    void cancelReconnecting();

    XMPPManager &link;
    Alarm logoffAlarm, reconnectAlarm;
    std::chrono::seconds reconnectDelay = firstDelay;
    /// Whoever waits for server discovery to name the next host; ending it ends the wait.
    std::unique_ptr<QObject> hostLookup;
    /// The same for the answer whether the account may come back.
    std::unique_ptr<QObject> question;
    int questionCount = 0;
    /// The hosts that have refused since a stream last connected.
    QSet<std::pair<QString, quint16>> refusers;
};
