#pragma once

#include "messaging/calls/description/CallTypes.h"
#include "messaging/xmpp/XMPPElement.h"

/// A call uses the first five. SessionAccept is only the callee's description; its user's answer is CallAccept.
enum class XMPPJingleActionType {
    None,
    SessionInitiate,
    SessionAccept,
    CallAccept,
    SessionTerminate,
    SessionInfo,
    ContentAccept,
    ContentAdd,
    ContentModify,
    ContentReject,
    ContentRemove,
    DescriptionInfo,
    SecurityInfo,
    TransportAccept,
    TransportInfo,
    TransportReject,
    TransportReplace,
};

enum class XMPPJingleReason {
    Success,
    Busy,
    Cancel,
    ConnectivityError,
    Decline,
    AlternativeSession,
    Expired,
    FailedApplication,
    FailedTransport,
    GeneralError,
    Gone,
    IncompatibleParameters,
    MediaError,
    SecurityError,
    Timeout,
    UnsupportedTransports,
    UnsupportedApplications,
};

using XMPPJingleSessionInfoType = CPCallDataStatus;

/// The words of Jingle, and how the calls spell them.
namespace JingleElements {

inline const QString xmlns = QStringLiteral("urn:xmpp:jingle:1");

/// From the time, so one a millisecond.
QString generateJingleSID();

/// Empty for what has no name.
QString actionType2String(XMPPJingleActionType action);
/// None for any but the five of a call.
XMPPJingleActionType actionTypeFromString(const QString &name);

/// An empty address is left out; without a session id it has a new one.
XMPPElement jingleElementWithAction(XMPPJingleActionType action, const XMPPJID &initiator, const XMPPJID &responder,
                                    const QString &sid);

/// `info` is the id of the alternative session.
XMPPElement reasonElement(XMPPJingleReason reason, const QString &info = {});
std::optional<XMPPJingleReason> reasonOf(const XMPPElement &jingle);

/// Without a name for what is no type.
XMPPElement sessionInfoElement(XMPPJingleSessionInfoType type);
std::optional<XMPPJingleSessionInfoType> sessionInfoOf(const XMPPElement &jingle);
XMPPElement ringingElement();

}
