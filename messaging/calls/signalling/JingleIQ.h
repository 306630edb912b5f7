#pragma once

#include "messaging/base/CPError.h"
#include "messaging/calls/signalling/JingleElements.h"

enum class XMPPJingleAckType { Result, ServiceUnavailable, Redirect, ResourceConstraint, BadRequest, UnknownSession };

/// A Jingle IQ that came in.
struct XMPPJingleItem {
    XMPPJID from;
    XMPPJingleActionType action = XMPPJingleActionType::None;
    QString sid;
    XMPPElement jingle;
    /// When it is one of our own, which has come back.
    CPOutcome error;
};

/// The IQs that carry Jingle, and the answers that Jingle knows. A call answers none of them.
namespace JingleIQ {

bool isJingleIQ(const XMPPElement &iq);
std::optional<XMPPJingleItem> toJingleItem(const XMPPElement &iq);

/// `info` is the address of a redirection.
XMPPElement ackForIQ(const XMPPElement &iq, XMPPJingleAckType type, const QString &info = {});
XMPPElement unsupportedInfo(const XMPPJID &peer);
XMPPElement tieBreak(const XMPPJID &peer);

}
