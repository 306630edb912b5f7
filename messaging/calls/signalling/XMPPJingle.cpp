/*
 * Builds the Jingle messages of a call and the requests to the relay service, and passes incoming
 * Jingle on as a signal. Most messages start in jingle(), which adds the own address and the
 * statistics, then get their content and go through send(), which wraps them in an IQ. The
 * requests to the relay are built by conferenceIQ(), and conferenceOf() reads the answer to a
 * join. The owner has to set `statistics` before a call's first message. A result of true speaks
 * for the link only, not for the arrival at the other side.
 */
#include "messaging/calls/signalling/XMPPJingle.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Relay.h"

using namespace JingleElements;
using enum XMPPJingleActionType;

namespace {

constexpr char mediaConference[] = "urn:xmpp:media-conference";
constexpr char conferenceName[] = "ConferencePacketExtension";

XMPPElement described(XMPPElement jingle, const CPSDP &sdp)
{
    // The candidates travel as an attribute beside the content elements, and only if there are
    // any.
    if (!sdp.candidatesJsonString().isEmpty())
        jingle.set("sdp_json_string", sdp.candidatesJsonString());
    jingle.children << sdp.toContentElements();
    return jingle;
}

RelayConference conferenceOf(const XMPPElement &answer, const QString &ownName)
{
    RelayConference conference;
    // A refusal gives an empty conference, not a missing one: the caller goes on without a relay,
    // whereas no answer at all is a nullopt.
    if (answer.type() != u"result")
        return conference;
    const XMPPElement &query = answer.child("query", mediaConference);
    for (const XMPPElement &server : query.child("turnServerList").childrenNamed("turnServer"))
        if (!server.text.isEmpty())
            conference.turnServers << server.text;
    for (const XMPPElement &entry : query.childrenNamed(conferenceName)) {
        // Such an entry would otherwise be taken for a party, as whatever is not our own counts as
        // the remote one below.
        if (entry.has("result"))
            continue;
        const CPCandidate candidate = CPCandidate::initWithConferenceNode(entry);
        // Letter case does not matter. If several entries belong to one side, the last one stays.
        if (entry.child("username").text.compare(ownName, Qt::CaseInsensitive) == 0)
            conference.local = candidate;
        else
            conference.remote = candidate;
    }
    return conference;
}

}

XMPPJingle::XMPPJingle(XMPPManager &link, const CPDeviceManager &deviceManager)
    : link(link), deviceManager(deviceManager)
{
    const auto tell = relayed(this, std::function([this](const XMPPJingleItem &item) { emit didReceive(item); }));
    // The handler belongs to the link and captures only `tell`, so it reaches this object by no
    // other way.
    link.handleIQs(&link, [tell](const XMPPElement &iq) {
        const auto item = JingleIQ::toJingleItem(iq);
        if (item)
            tell(*item);
        // Conference queries count as handled too, though no signal tells of them.
        return item || iq.has("query", mediaConference);
    });
}

bool XMPPJingle::sendInitSessionToPeer(const XMPPJID &peer, const QString &sessionId, const CPSDP &localSDP)
{
    return send(peer, described(jingle(SessionInitiate, sessionId), localSDP).set("sdp_version", "1"));
}

bool XMPPJingle::sendAcceptInit(const XMPPJID &peer, const QString &sessionId, const CPSDP &localSDP)
{
    return send(peer, described(jingle(SessionAccept, sessionId), localSDP));
}

bool XMPPJingle::sendAcceptSessionForPeer(const XMPPJID &peer, const QString &sessionId)
{
    return send(peer, jingle(CallAccept, sessionId));
}

bool XMPPJingle::sendTerminateSessionForPeer(const XMPPJID &peer, const QString &sessionId, XMPPJingleReason reason,
                                             const QString &info)
{
    return send(peer, jingle(SessionTerminate, sessionId).add(reasonElement(reason, info)));
}

bool XMPPJingle::sendSessionInfoWithSessionId(const QString &sessionId, const XMPPJID &peer,
                                              XMPPJingleSessionInfoType type)
{
    XMPPElement element = jingle(SessionInfo, sessionId);
    const XMPPElement info = sessionInfoElement(type);
    // A type without a name gives no element, and the message then goes out without one.
    return send(peer, info ? element.add(info) : element);
}

bool XMPPJingle::sendRinging(const QString &sessionId, const XMPPJID &peer)
{
    // Made without jingle(), so it names neither initiator nor responder; empty addresses are left
    // out.
    XMPPElement element = jingleElementWithAction(SessionInfo, {}, {}, sessionId);
    element.add(statisticsFor(SessionInfo)).add(ringingElement());
    return link.send(XMPPElement::iq("set", peer.full()).add(element));
}

bool XMPPJingle::sendUnsupportedInfoEventForPeer(const XMPPJID &peer)
{
    return link.send(JingleIQ::unsupportedInfo(peer));
}

bool XMPPJingle::sendJingleConflictForPeer(const XMPPJID &peer) { return link.send(JingleIQ::tieBreak(peer)); }

void XMPPJingle::sendJoinRelayForSessionId(const QString &sessionId, CPCallType media, const QString &remotePeerName,
                                           const QObject *asker,
                                           std::function<void(std::optional<RelayConference>)> answered)
{
    const char *action = media == CPCallType::Video ? "join-p2p-video" : "join-p2p-voice";
    // Fixed when asking, so that the answer is compared with the account that asked, even if the
    // link has another one by then.
    const QString ownName = CPUsernameConverter::key2Username(link.myJID().bare());
    link.request(conferenceIQ(sessionId, action, XMPPElement("username").setText(remotePeerName)), asker,
                 [=](const XMPPElement &answer) {
                     answered(answer ? std::optional(conferenceOf(answer, ownName)) : std::nullopt);
                 });
}

bool XMPPJingle::sendRemoveRealyForSessionId(const QString &sessionId, const QString &conferenceId)
{
    // The id is that of our own entry, as the answer to the join gave it. Sent once, without
    // waiting for an answer.
    return link.send(conferenceIQ(sessionId, "remove-p2p", XMPPElement("conferenceId").setText(conferenceId)));
}

// Whoever sends names himself the initiator, except in the callee's description.
XMPPElement XMPPJingle::jingle(XMPPJingleActionType action, const QString &sessionId) const
{
    // One of the two stays empty and is left out of the element. For SessionAccept the swap makes
    // the own address the responder.
    XMPPJID initiator = link.myJID(), responder;
    if (action == SessionAccept)
        std::swap(initiator, responder);
    return jingleElementWithAction(action, initiator, responder, sessionId).add(statisticsFor(action));
}

XMPPElement XMPPJingle::statisticsFor(XMPPJingleActionType action) const
{
    XMPPElement element("statistics");
    element.set("network", connectionType2String(deviceManager.currentConnectionType()))
        .set("version", "ios," + CPConfigManager::shareManager().sdkConfig().sdkVersion)
        .set("identity", statistics.isCaller ? "caller" : "callee")
        .set("type", QStringList{"audio", "video", "content"}.value(int(statistics.callType)));
    if (action != SessionTerminate)
        return element;
    // Read once, so that a call that was never accepted gives exactly 0. Dividing by one second
    // turns the difference into a plain number: from 100 s to 165 s it is 65.
    const Clock::Duration now = Clock::now();
    return element.set("duration",
                       QString::number((now - statistics.callStartTime.value_or(now)) / std::chrono::seconds(1)));
}

bool XMPPJingle::send(const XMPPJID &peer, const XMPPElement &jingle)
{
    XMPPElement iq = XMPPElement::iq("set", peer.full(), XMPPManager::generateUUID());
    // Read back from the element, so that callers need not pass it along. This works for the five
    // actions of a call; any other would come back as None.
    const XMPPJingleActionType action = actionTypeFromString(jingle.attribute("action"));
    if (action == SessionInitiate || action == SessionTerminate)
        iq.set("from", link.myJID().full());
    return link.send(iq.add(jingle));
}

XMPPElement XMPPJingle::conferenceIQ(const QString &sessionId, const char *action, const XMPPElement &subject) const
{
    const XMPPElement request = XMPPElement(conferenceName, mediaConference).addText("action", action).add(subject);
    // Goes to the media service and not to the peer. The session id serves as the id of the IQ as
    // well.
    return XMPPElement::iq("set", configuration::text("CHIRPA_MEDIA_DOMAIN"), sessionId)
        .set("from", link.myJID().full())
        .add(XMPPElement("query", mediaConference).add(request));
}
