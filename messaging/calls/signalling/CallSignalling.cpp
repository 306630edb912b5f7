/*
 * Carries one call at a time from the offer to its end, moved on by Jingle messages, by the
 * results of the ICE manager, by the ringing timer and by the user. The caller asks for a relay,
 * fetches its description, offers it, and negotiates once the callee's description is there; the
 * callee begins with the offer and sends its own description back. Both arrive at Connected, and
 * the callee's answer then makes it Accepted. The end of a call runs through stopSession(), which
 * empties `call`, so nothing may touch `call` after it. The callee's description, its answer and
 * the end of an offered call go through lastWord, which may repeat them when the call is long
 * gone.
 */
#include "messaging/calls/signalling/CallSignalling.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/calls/ice/DXICEManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/xmpp/XMPPManager.h"

using enum CPCallStatus;
using Action = XMPPJingleActionType;

namespace {

// The callee's timer takes exactly this, the caller's at least this. LastWord repeats for the same
// 70 seconds, so the two should change together.
constexpr std::chrono::seconds shortestRinging{70};
// A client that is bound otherwise cannot be called.
constexpr char calleeResource[] = "mobile";

// Searched in both directions and the first match wins, so a value should stand only once in its
// column.
constexpr std::pair<CPCallReason, XMPPJingleReason> reasonsSent[] = {
    {CPCallReason::Hangup, XMPPJingleReason::Success},
    {CPCallReason::Reject, XMPPJingleReason::Decline},
    {CPCallReason::Busy, XMPPJingleReason::Busy},
    {CPCallReason::Failure, XMPPJingleReason::FailedTransport},
};

// A reason without a row goes out as Cancel, for instance Timeout when the ringing was in vain.
XMPPJingleReason actionForReason(CPCallReason reason)
{
    for (const auto &[ours, sent] : reasonsSent)
        if (ours == reason)
            return sent;
    return XMPPJingleReason::Cancel;
}

// Not the exact inverse of the above: Cancel is read as Reject, and a missing reason, or one that
// is not named here, gives None.
CPCallReason reasonForActionReason(std::optional<XMPPJingleReason> reason)
{
    for (const auto &[ours, sent] : reasonsSent)
        if (sent == reason)
            return ours;
    if (reason == XMPPJingleReason::Cancel)
        return CPCallReason::Reject;
    return reason == XMPPJingleReason::Timeout ? CPCallReason::Timeout : CPCallReason::None;
}

// An offer to somebody who is not there is none, and what is said during a call may be lost.
bool isLastWord(Action action)
{
    return action == Action::SessionAccept || action == Action::CallAccept || action == Action::SessionTerminate;
}

}

CallSignalling::CallSignalling(XMPPManager &link, const CPDeviceManager &deviceManager, DXICEManager &ice)
    : link(link), ice(ice), xmppJingle(link, deviceManager)
{
    connect(&xmppJingle, &XMPPJingle::didReceive, this, &CallSignalling::didReceive);
}

// Either side

void CallSignalling::terminateSession(const QString &sessionId, CPCallReason reason, const CPOutcome &error)
{
    if (!isCurrent(sessionId))
        return reportUnknown(sessionId, reason, error);
    // Everything is captured by value, because lastWord may run this again after stopSession() has
    // emptied `call`. The id needs it too, since some callers pass call->sessionId itself.
    const auto end = [=, this, peer = call->remotePeer.peerJid] {
        return xmppJingle.sendTerminateSessionForPeer(peer, sessionId, actionForReason(reason));
    };
    // lastWord holds a single word, and say() drops the one before. If makeCall() has just ended
    // an incoming call as Busy and the user gives up before the new offer is out, that Busy still
    // has to be repeated, while the new call's end matters to nobody.
    if (call->isControlling && !call->isOffered)
        end(); // of which nobody has heard; the call before may still ring
    else
        lastWord.say(sessionId, end);
    // Has to come last, as the lines above still read `call`.
    stopSession(reason, error);
}

void CallSignalling::answerAgain()
{
    // The id picks the word: if the callee has said nothing for this call yet, lastWord still
    // holds another id or none, and nothing happens.
    if (call && !call->isControlling)
        lastWord.didNotArrive(call->sessionId);
}

bool CallSignalling::sendSessionInfo(XMPPJingleSessionInfoType type)
{
    // Goes out once and is not repeated when it gets lost.
    return call && xmppJingle.sendSessionInfoWithSessionId(call->sessionId, call->remotePeer.peerJid, type);
}

// Overwrites `call` without ending it, so there must be none: makeCall() ends an incoming one
// first, and didReceiveSessionInit() turns a second offer away.
void CallSignalling::begin(const QString &sessionId, const XMPPJID &peer, CPCallType type, bool isControlling,
                           std::chrono::seconds timeout)
{
    call = std::make_unique<XMPPCallSession>();
    call->sessionId = sessionId;
    call->callType = type;
    call->isControlling = isControlling;
    call->remotePeer.peerJid = peer;
    // Runs from here until accepted(), so it also limits the wait for the relay and the search for
    // a path, not just the ringing.
    call->ringingTimer.set(timeout, [=, this] { terminateSession(sessionId, CPCallReason::Timeout); });
    // Must be set before the first message of the call, as the statistics go out with it.
    // Replacing the whole value also drops the start time of the call before.
    xmppJingle.statistics = {isControlling, type};
    report(isControlling ? Inviting : New);
}

void CallSignalling::report(CPCallStatus status)
{
    // Stored before the signal, so that receivers find the new status in the session.
    call->callStatus = status;
    emit didCallStatusChanged(*call, CPCallReason::None, {});
}

// The media end the negotiation, as they take its sockets.
void CallSignalling::accepted()
{
    // From here on no timer limits the call.
    call->ringingTimer.cancel();
    xmppJingle.statistics.callStartTime = Clock::now();
    report(Accepted);
}

// Without telling the other side.
void CallSignalling::stopSession(CPCallReason reason, const CPOutcome &error)
{
    // Needs the relay entry in `call`, so it comes before the move below.
    sendRemoveRelayIQ();
    ice.destroyICE();
    // Taken out before the signal: session() is already null for the receivers, while the ended
    // session lives until this function returns.
    const auto ended = std::move(call);
    ended->callStatus = Idle;
    emit didCallStatusChanged(*ended, reason, error);
}

void CallSignalling::reportUnknown(const QString &sessionId, CPCallReason reason, const CPOutcome &error)
{
    // Exists only during the signal and holds nothing but the id and the defaults, Idle among
    // them.
    XMPPCallSession unknown;
    unknown.sessionId = sessionId;
    emit didCallStatusChanged(unknown, reason, error);
}

void CallSignalling::didReceive(const XMPPJingleItem &item)
{
    // An offer has no current session to match, so it is taken before the checks below. With an
    // error it is our own offer coming back, and goes on to didNotDeliver().
    if (item.action == Action::SessionInitiate && !item.error)
        return didReceiveSessionInit(item);
    // Also before the check for the current call, since the call that this word ended is usually
    // gone by now. lastWord compares the id itself.
    if (item.error && item.error->errorCode == errors::CallRemoteOffline.code && isLastWord(item.action))
        return lastWord.didNotArrive(item.sid);
    // The id alone does not do, as it is only a piece of the time; the sender must be the peer
    // too, though it may be another of its devices.
    if (!isCurrent(item.sid) || !call->remotePeer.is(item.from))
        return;
    if (item.error)
        return didNotDeliver(item.action, *item.error);
    if (item.action == Action::SessionAccept)
        didReceiveInitAccept(CPSDP::constructFromJingleNode(item.jingle));
    else if (item.action == Action::CallAccept)
        didReceiveSessionAccept();
    else if (item.action == Action::SessionTerminate)
        stopSession(reasonForActionReason(JingleElements::reasonOf(item.jingle)));
    else if (const auto info = JingleElements::sessionInfoOf(item.jingle); info && item.action == Action::SessionInfo)
        emit didCallStatusPauseAndResume(*info);
}

// A running call does without the link, so a word about it that gets lost is no reason to end it.
void CallSignalling::didNotDeliver(Action action, const CPError &error)
{
    if (action != Action::SessionInitiate && action != Action::SessionAccept && action != Action::CallAccept)
        return;
    // Only the offer comes here with this error, as didReceive() leaves the other two to lastWord.
    // A callee who is not there thus counts as one who did not answer. Neither branch sends the
    // peer anything.
    if (error.errorCode == errors::CallRemoteOffline.code)
        stopSession(CPCallReason::Timeout, error);
    else
        stopSession(CPCallReason::Failure, errors::CallConnectFailure);
}

// The caller

CPOutcome CallSignalling::makeCall(const QString &peer, CPCallType type, std::chrono::seconds timeout)
{
    const XMPPJID callee = XMPPJID(peer).withResource(calleeResource);
    if (callee.isEmpty())
        return errors::InvalidUsername;
    if (call && call->isControlling)
        return errors::TooManyOperationsCalling;
    // Relies on the order of the statuses: from Connected on, an incoming call rings or runs and
    // is not pushed aside.
    if (call && call->callStatus >= Connected)
        return errors::TooManyOperationsIncoming;
    if (call)
        terminateSession(call->sessionId, CPCallReason::Busy);
    // A timeout of 30 seconds becomes 70, one of 90 stays.
    begin(JingleElements::generateJingleSID(), callee, type, true, std::max(timeout, shortestRinging));
    // The session is handed in as the asker, which ties the answer to this call and not to a later
    // one.
    xmppJingle.sendJoinRelayForSessionId(call->sessionId, type, CPUsernameConverter::key2Username(callee.bare()),
                                         call.get(), std::bind_front(&CallSignalling::didReceiveRelayConference, this));
    // Says only that the call has begun; what fails later is told by the signal.
    return {};
}

void CallSignalling::didReceiveRelayConference(const std::optional<RelayConference> &conference)
{
    if (!conference) {
        // A service that is only silent is left to the ringing timer.
        if (!link.isConnected())
            stopSession(CPCallReason::Failure, errors::ServerNotReachable);
        return;
    }
    // Kept before anything else can fail, so that stopSession() can release it. It is empty when
    // the service refused, and the call then goes on without a relay.
    call->relayEntry = conference->local;
    QJsonObject entries;
    for (const auto &[party, entry] : {std::pair("caller", conference->local), {"callee", conference->remote}})
        if (entry)
            entries[party] = entry->candidateToDictionary();
    ice.callerFetchLocalSDPWithType(call->callType, entries, conference->turnServers,
                                    std::bind_front(&CallSignalling::offer, this));
}

void CallSignalling::offer(const std::optional<CPSDP> &description)
{
    if (!description)
        return stopSession(CPCallReason::Failure, errors::InitFailure);
    // Until this is true, a description from the callee is ignored and an end is sent only once.
    call->isOffered = xmppJingle.sendInitSessionToPeer(call->remotePeer.peerJid, call->sessionId, *description);
    if (!call->isOffered)
        stopSession(CPCallReason::Failure, errors::ServerNotReachable);
}

void CallSignalling::didReceiveInitAccept(const CPSDP &description)
{
    // The callee may send its description several times; only the first one, while still Inviting,
    // starts a search.
    if (!call->isOffered || call->callStatus != Inviting)
        return;
    report(Negotiating);
    ice.callerNegotiateWithRmoteSDP(description, std::bind_front(&CallSignalling::callerDidNegotiate, this));
}

void CallSignalling::callerDidNegotiate(const std::optional<CallPath> &path)
{
    if (!path) {
        qCWarning(chirpa, "No path to the callee was found");
        return terminateSession(call->sessionId, CPCallReason::Failure);
    }
    call->remotePeer.path = *path;
    report(Connected);
    // A direct path does without the relay, so its entry need not be held until the call ends.
    if (path->type == CPCallConnectType::Direct)
        sendRemoveRelayIQ();
    // The answer came during the search. Connected has been reported first all the same, so
    // receivers see both steps in order.
    if (call->isAnswered)
        accepted();
}

void CallSignalling::didReceiveSessionAccept()
{
    // An early answer is remembered for callerDidNegotiate(). A repeated one finds the call
    // Accepted and is ignored, which keeps the start time.
    if (call->isControlling && call->callStatus == Negotiating)
        call->isAnswered = true;
    else if (call->isControlling && call->callStatus == Connected)
        accepted();
}

void CallSignalling::sendRemoveRelayIQ()
{
    // Only the caller ever stores an entry, so for the callee this does nothing.
    if (call->relayEntry)
        xmppJingle.sendRemoveRealyForSessionId(call->sessionId, call->relayEntry->candidateId);
}

// The callee

void CallSignalling::didReceiveSessionInit(const XMPPJingleItem &offer)
{
    if (offer.sid.isEmpty() || CPUsernameConverter::key2Username(offer.from.bare()).isEmpty())
        return;
    if (call) {
        // Sent past lastWord, whose single place may hold a word of the running call.
        xmppJingle.sendTerminateSessionForPeer(offer.from, offer.sid, XMPPJingleReason::Busy);
        return;
    }
    const CPSDP caller = CPSDP::constructFromJingleNode(offer.jingle);
    begin(offer.sid, offer.from, caller.mediaType, false, shortestRinging);
    ice.calleeFetchLocalSDPWithCallerSDP(caller, caller.mediaType,
                                         std::bind_front(&CallSignalling::sendAcceptInit, this));
}

void CallSignalling::sendAcceptInit(const std::optional<CPSDP> &description)
{
    if (!description) {
        emit didCallStatusChanged(*call, CPCallReason::Failure, errors::InitFailure);
        return terminateSession(call->sessionId, CPCallReason::Failure);
    }
    lastWord.say(call->sessionId, [=, this, peer = call->remotePeer.peerJid, sessionId = call->sessionId] {
        // Nobody finds a path without it, and a caller who gets it again may look for another.
        const bool isNeeded = isCurrent(sessionId) && call->callStatus < Connected;
        // True ends the repeating, so this word falls silent once there is a path or the call is
        // over.
        return !isNeeded || xmppJingle.sendAcceptInit(peer, sessionId, *description);
    });
    call->callStatus = Negotiating;
    ice.calleeNegotiate(std::bind_front(&CallSignalling::calleeDidNegotiate, this));
}

void CallSignalling::calleeDidNegotiate(const std::optional<CallPath> &path)
{
    if (!path) // the caller may have found one, and would hear it ring for nobody
        return terminateSession(call->sessionId, CPCallReason::Failure);
    call->remotePeer.path = *path;
    // Only now can the user answer: acceptIncomingSession() takes no earlier status.
    report(Connected);
}

void CallSignalling::acceptIncomingSession(const QString &sessionId)
{
    if (!isCurrent(sessionId))
        return reportUnknown(sessionId, CPCallReason::Failure, errors::CallInvalidId);
    if (call->callStatus == Accepted || (call->callStatus == Connected && call->isControlling))
        return;
    if (call->callStatus != Connected)
        return stopSession(CPCallReason::Failure, errors::CallConnectFailure);
    // The user cannot be connected without telling the caller, so the call ends here; lastWord
    // tries to deliver that end when the link is back.
    if (!link.isConnected())
        return terminateSession(sessionId, CPCallReason::Failure, errors::ServerNotReachable);
    // Replaces the description, which is not needed any more at Connected. The caller may still be
    // searching when this arrives, and then keeps it in isAnswered.
    lastWord.say(sessionId, [=, this, peer = call->remotePeer.peerJid] {
        return !isCurrent(sessionId) || xmppJingle.sendAcceptSessionForPeer(peer, sessionId);
    });
    // Does not wait until the answer has got through.
    accepted();
}
