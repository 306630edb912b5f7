#pragma once

#include "messaging/base/Clock.h"
#include "messaging/calls/description/CPSDP.h"
#include "messaging/calls/signalling/JingleIQ.h"

class CPDeviceManager;
class XMPPManager;

/// What every Jingle stanza tells of the latest call.
struct XMPPJingleStatisticsInfo {
    bool isCaller = false;
    CPCallType callType = CPCallType::Voice;
    /// By the Clock, when it was accepted.
    std::optional<Clock::Duration> callStartTime = {};
};

/// What the service offers for a call; empty when it offers nothing.
struct RelayConference {
    /// "host:port", used for STUN only.
    QStringList turnServers;
    std::optional<CPCandidate> local, remote;
};

/// Carries the stanzas of calls over the link. It lives on one thread, and tells on that one.
class XMPPJingle : public QObject
{
    Q_OBJECT

public:
    XMPPJingle(XMPPManager &link, const CPDeviceManager &deviceManager);

    // Each is false, and dropped, without a connection.

    bool sendInitSessionToPeer(const XMPPJID &peer, const QString &sessionId, const CPSDP &localSDP);
    bool sendAcceptInit(const XMPPJID &peer, const QString &sessionId, const CPSDP &localSDP);
    bool sendAcceptSessionForPeer(const XMPPJID &peer, const QString &sessionId);
    bool sendTerminateSessionForPeer(const XMPPJID &peer, const QString &sessionId, XMPPJingleReason reason,
                                     const QString &info = {});
    bool sendSessionInfoWithSessionId(const QString &sessionId, const XMPPJID &peer, XMPPJingleSessionInfoType type);
    bool sendRinging(const QString &sessionId, const XMPPJID &peer);
    bool sendUnsupportedInfoEventForPeer(const XMPPJID &peer);
    bool sendJingleConflictForPeer(const XMPPJID &peer);

    /// Answers once, later, if the asker still lives: with nothing when the service did not answer.
    void sendJoinRelayForSessionId(const QString &sessionId, CPCallType media, const QString &remotePeerName,
                                   const QObject *asker, std::function<void(std::optional<RelayConference>)> answered);
    bool sendRemoveRealyForSessionId(const QString &sessionId, const QString &conferenceId);

    XMPPJingleStatisticsInfo statistics;

signals:
    void didReceive(const XMPPJingleItem &item);

private:
    XMPPElement jingle(XMPPJingleActionType action, const QString &sessionId) const;
    XMPPElement statisticsFor(XMPPJingleActionType action) const;
    bool send(const XMPPJID &peer, const XMPPElement &jingle);
    XMPPElement conferenceIQ(const QString &sessionId, const char *action, const XMPPElement &subject) const;

    XMPPManager &link;
    const CPDeviceManager &deviceManager;
};
