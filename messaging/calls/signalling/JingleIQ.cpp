/*
 * Unpacks IQs that carry a Jingle element into items, and builds the acknowledgements and errors
 * that can answer them. An IQ of the type error keeps its Jingle element but also gets an outcome,
 * by which the call can tell a returned message from a new one.
 */
#include "messaging/calls/signalling/JingleIQ.h"

namespace JingleIQ {
namespace {

constexpr char stanzaErrors[] = "urn:ietf:params:xml:ns:xmpp-stanzas";

XMPPElement general(const char *condition) { return XMPPElement(condition, stanzaErrors); }
XMPPElement special(const char *condition) { return XMPPElement(condition, "urn:xmpp:jingle:errors:1"); }

XMPPElement error(const char *type, const QList<XMPPElement> &conditions)
{
    XMPPElement error = XMPPElement("error").set("type", type);
    error.children = conditions;
    return error;
}

XMPPElement errorOf(XMPPJingleAckType type, const QString &info)
{
    using enum XMPPJingleAckType;
    switch (type) {
    case ServiceUnavailable: return error("cancel", {general("service-unavailable")});
    case Redirect: return error("modify", {general("redirect").setText(info)});
    case ResourceConstraint: return error("wait", {general("resource-constraint")});
    case BadRequest: return error("cancel", {general("bad-request")});
    case UnknownSession: return error("cancel", {special("unknown-session"), general("item-not-found")});
    // Only Result is left for this, and ackForIQ() does not ask for it.
    default: return XMPPElement("error");
    }
}

// Newer servers name the condition and send no code.
CPOutcome errorWithXMPPIQ(const XMPPElement &iq)
{
    if (iq.type() != u"error")
        return {};
    const XMPPElement &error = iq.child("error");
    const QString code = error.attribute("code");
    // This outcome makes the call repeat a last word, or end an offer as unanswered, where others
    // count as a failure. A code goes before the condition: 501 beside service-unavailable is
    // still FeatureNotImplemented.
    if (code == u"503" || (code.isEmpty() && error.has("service-unavailable", stanzaErrors)))
        return errors::CallRemoteOffline;
    return code == u"501" ? errors::FeatureNotImplemented : errors::CallConnectFailure;
}

}

bool isJingleIQ(const XMPPElement &iq) { return iq.has("jingle", JingleElements::xmlns); }

std::optional<XMPPJingleItem> toJingleItem(const XMPPElement &iq)
{
    const XMPPElement &jingle = iq.child("jingle", JingleElements::xmlns);
    if (!jingle)
        return {};
    // An action that no call uses becomes None but still makes an item, so XMPPJingle counts the
    // IQ as handled.
    return XMPPJingleItem{iq.from(), JingleElements::actionTypeFromString(jingle.attribute("action")),
                          jingle.attribute("sid"), jingle, errorWithXMPPIQ(iq)};
}

XMPPElement ackForIQ(const XMPPElement &iq, XMPPJingleAckType type, const QString &info)
{
    // Goes back to the sender under the same id, by which it finds its request. For an error the
    // type is overwritten below.
    XMPPElement ack = XMPPElement::iq("result", iq.attribute("from"), iq.id());
    return type == XMPPJingleAckType::Result ? ack : ack.set("type", "error").add(errorOf(type, info));
}

XMPPElement unsupportedInfo(const XMPPJID &peer)
{
    return XMPPElement::iq("error", peer.full())
        .add(error("modify", {general("feature-not-implemented"), special("unsupported-info")}));
}

XMPPElement tieBreak(const XMPPJID &peer)
{
    return XMPPElement::iq("error", peer.full()).add(error("cancel", {general("conflict"), special("tie-break")}));
}

}
