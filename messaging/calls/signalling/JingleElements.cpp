/*
 * Translates between the enumerations of a call and the names and elements of Jingle, in both
 * directions. The name tables are indexed by the value of the enumeration, so a table and its
 * enumeration must keep the same order and grow together. Writing takes the name at that index,
 * which is empty beyond the table; reading searches for the name and gives None or an empty
 * optional when it is not there.
 */
#include "messaging/calls/signalling/JingleElements.h"

#include <QDateTime>

namespace JingleElements {
namespace {

// In the order of their enumerations.
const QStringList actions = {"",
                             "session-initiate",
                             "session-accept",
                             "call-accept",
                             "session-terminate",
                             "session-info",
                             "content-accept",
                             "content-add",
                             "content-modify",
                             "content-reject",
                             "content-remove",
                             "description-info",
                             "security-info",
                             "transport-accept",
                             "transport-info",
                             "transport-reject",
                             "transport-replace"};
// Has no empty first entry as the actions have, since 0 is Success here. What is not found
// therefore needs an optional.
const QStringList reasons = {"success",
                             "busy",
                             "cancel",
                             "connectivity-error",
                             "decline",
                             "alternative-session",
                             "expired",
                             "failed-application",
                             "failed-transport",
                             "general-error",
                             "gone",
                             "incompatible-parameters",
                             "media-error",
                             "security-error",
                             "timeout",
                             "unsupported-transports",
                             "unsupported-applications"};
const QStringList sessionInfos = {"mute", "unmute", "videoPause", "videoResume"};

// Peers expect these two to differ.
constexpr char sessionInfoXmlns[] = "urn:xmpp:jingle:apps:rtp:info:1";
constexpr char ringingXmlns[] = "urn:xmpp:jingle:apps:rtp:1:info";

}

// Keeps the last eight hex digits: 18f3a2b4c5d becomes 3a2b4c5d. The ids start over after 2^32
// milliseconds, some 49.7 days.
QString generateJingleSID() { return QString::number(QDateTime::currentMSecsSinceEpoch(), 16).right(8); }

QString actionType2String(XMPPJingleActionType action) { return actions.value(int(action)); }

XMPPJingleActionType actionTypeFromString(const QString &name)
{
    // An unknown name has the index -1, which is raised to 0 and so becomes None.
    const auto action = XMPPJingleActionType(std::max<qsizetype>(0, actions.indexOf(name)));
    // "content-add" is found at 7, beyond SessionInfo at 5, and so counts as None.
    return action <= XMPPJingleActionType::SessionInfo ? action : XMPPJingleActionType::None;
}

XMPPElement jingleElementWithAction(XMPPJingleActionType action, const XMPPJID &initiator, const XMPPJID &responder,
                                    const QString &sid)
{
    XMPPElement jingle("jingle", xmlns);
    for (const auto &[name, value] : {std::pair("action", actionType2String(action)),
                                      {"initiator", initiator.full()},
                                      {"responder", responder.full()}})
        if (!value.isEmpty())
            jingle.set(name, value);
    return jingle.set("sid", sid.isEmpty() ? generateJingleSID() : sid);
}

XMPPElement reasonElement(XMPPJingleReason reason, const QString &info)
{
    XMPPElement word(reasons.value(int(reason)));
    if (reason == XMPPJingleReason::AlternativeSession)
        word.addText("sid", info);
    // A number beyond the table gives a word without a name, and the reason then stays empty.
    return word ? XMPPElement("reason").add(word) : XMPPElement("reason");
}

std::optional<XMPPJingleReason> reasonOf(const XMPPElement &jingle)
{
    // Looks only at the first child, so the condition must come before any text. Without one the
    // name is empty, which is not in the table, and the result is empty too.
    const qsizetype index = reasons.indexOf(jingle.child("reason").children.value(0).name);
    return index < 0 ? std::nullopt : std::optional(XMPPJingleReason(index));
}

XMPPElement sessionInfoElement(XMPPJingleSessionInfoType type)
{
    return XMPPElement(sessionInfos.value(int(type)), sessionInfoXmlns);
}

std::optional<XMPPJingleSessionInfoType> sessionInfoOf(const XMPPElement &jingle)
{
    // The namespace has to match as well. If there are several, the first in the order of the
    // table counts.
    for (int type = 0; type < sessionInfos.size(); ++type)
        if (jingle.has(sessionInfos[type], sessionInfoXmlns))
            return XMPPJingleSessionInfoType(type);
    return {};
}

XMPPElement ringingElement() { return XMPPElement("ringing", ringingXmlns); }

}
