#pragma once

#include "messaging/calls/signalling/LastWord.h"
#include "messaging/calls/signalling/XMPPCallSession.h"
#include "messaging/calls/signalling/XMPPJingle.h"

class DXICEManager;

/// Takes one call at a time from its offer, through the search for a path and the ringing, to its end. It lives on one
/// thread and never waits. Its signals come at once, and their receivers do not call back.
class CallSignalling : public QObject
{
    Q_OBJECT

public:
    CallSignalling(XMPPManager &link, const CPDeviceManager &deviceManager, DXICEManager &ice);

    /// Null between calls.
    const XMPPCallSession *session() const { return call.get(); }

    /// To a bare address; it rings for at least 70 seconds. An incoming call that does not ring yet gives way.
    [[nodiscard]] CPOutcome makeCall(const QString &peer, CPCallType type, std::chrono::seconds timeout);
    void acceptIncomingSession(const QString &sessionId);
    /// Reports the end also of a call that it does not know.
    void terminateSession(const QString &sessionId, CPCallReason reason, const CPOutcome &error = {});
    /// Nothing is heard of the other side: the callee's answer may have been lost on a line that was just breaking.
    void answerAgain();
    /// False when there is no call, or no connection.
    bool sendSessionInfo(XMPPJingleSessionInfoType type);

signals:
    /// The callee tells nothing between New and Connected.
    void didCallStatusChanged(const XMPPCallSession &session, CPCallReason reason, const CPOutcome &error);
    void didCallStatusPauseAndResume(XMPPJingleSessionInfoType type);

private:
    bool isCurrent(const QString &sessionId) const { return call && call->sessionId == sessionId; }
    void begin(const QString &sessionId, const XMPPJID &peer, CPCallType type, bool isControlling,
               std::chrono::seconds timeout);
    void report(CPCallStatus status);
    void accepted();
    void stopSession(CPCallReason reason, const CPOutcome &error = {});
    void reportUnknown(const QString &sessionId, CPCallReason reason, const CPOutcome &error);
    void sendRemoveRelayIQ();

    void didReceiveRelayConference(const std::optional<RelayConference> &conference);
    void offer(const std::optional<CPSDP> &description);
    void didReceiveInitAccept(const CPSDP &description);
    void callerDidNegotiate(const std::optional<CallPath> &path);
    void didReceiveSessionAccept();

    void didReceiveSessionInit(const XMPPJingleItem &offer);
    void sendAcceptInit(const std::optional<CPSDP> &description);
    void calleeDidNegotiate(const std::optional<CallPath> &path);

    void didReceive(const XMPPJingleItem &item);
    void didNotDeliver(XMPPJingleActionType action, const CPError &error);

    XMPPManager &link;
    DXICEManager &ice;
    XMPPJingle xmppJingle;
    LastWord lastWord{link};
    std::unique_ptr<XMPPCallSession> call;
};
