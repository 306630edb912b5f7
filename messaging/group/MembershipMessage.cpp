#include "messaging/group/MembershipMessage.h"

#include "messaging/group/XMPPRoom.h"
#include "messaging/xmpp/Addresses.h"
#include "messaging/xmpp/XMPPManager.h"

using namespace addresses;
using enum MembershipMessage::Kind;

namespace {

std::optional<MembershipMessage> readNotice(const XMPPElement &message, const QString &account)
{
    const QString type = message.attribute("presence_type"), groupId = groupOf(message.from());
    const QList<int> codes = muc::statusCodes(message);
    const bool isAboutMe = codes.contains(110) || message.from().resource() == account;
    if (groupId.isEmpty() || type.toLower() != u"unavailable" || !isAboutMe)
        return {};
    if (type == u"unavailable" && muc::tellsOfDestruction(message))
        return MembershipMessage{Destruction, groupId};
    const bool isOwnDoing = std::ranges::any_of(message.child("x", muc::user).childrenNamed("item"), [&](auto &item) {
        return item.child("actor").attribute("nick") == account;
    });
    if (isOwnDoing || !(codes.contains(307) || codes.contains(321)))
        return {};
    return MembershipMessage{Removal, groupId};
}

XMPPElement answer(XMPPElement payload, const XMPPJID &me, const QString &groupId, const QString &groupname,
                   const QString &applicant, const QString &reason)
{
    payload.set("to", XMPPRoom(groupId).roomJID.bare())
        .set("from", me.bare())
        .set("fromNick", groupname)
        .addText("reason", reason);
    return XMPPElement::message({}, ofUser(applicant), XMPPManager::generateUUID())
        .set("from", me.full())
        .add(XMPPElement("x", muc::user).add(payload));
}

}

std::optional<MembershipMessage> MembershipMessage::read(const XMPPElement &message, const QString &account)
{
    const XMPPElement &x = message.child("x", muc::user);
    const CPOutcome error = XMPPManager::errorWithXMPPMessage(message);
    // What comes from an address with a nickname was written by a member, and only passed on by the room.
    const auto fromRoom = [&](Kind kind, const XMPPElement &payload) -> std::optional<MembershipMessage> {
        const QString groupId = groupOf(message.from());
        if (groupId.isEmpty() || message.from().isFull())
            return {};
        const QString username = userOf(error ? payload.to() : payload.from());
        return MembershipMessage{kind, groupId, username, {}, payload.child("reason").text, error};
    };
    const auto fromUser = [&](Kind kind, const XMPPElement &payload, const XMPPJID &group,
                              const char *name) -> std::optional<MembershipMessage> {
        const QString sender = userOf(message.from());
        if (sender.isEmpty())
            return {};
        return MembershipMessage{kind, groupOf(group), sender, payload.attribute(name), payload.child("reason").text,
                                 error};
    };

    if (const XMPPElement &decline = x.child("decline")) {
        if (decline.type() == u"apply")
            return fromUser(Rejection, decline, decline.to(), "fromNick");
        if (decline.type() == u"beKick")
            return fromUser(Kick, decline, decline.from(), "fromNick");
        return decline.type().isEmpty() ? fromRoom(InvitationDecline, decline) : std::nullopt;
    }
    if (x.has("invite") || message.has("x", "jabber:x:conference")) {
        const bool isChatroom = message.child("roomtype", "chirpa:x:roomtype").type() == u"chatroom";
        return fromRoom(isChatroom ? ChatroomInvitation : Invitation, x.child("invite"));
    }
    if (const XMPPElement &apply = x.child("apply"))
        return fromUser(Application, apply, apply.to(), "toNick");
    if (const XMPPElement &accept = x.child("accept"))
        return fromUser(Acceptance, accept, accept.to(), "fromNick");
    return message.type() == u"notify" ? readNotice(message, account) : std::nullopt;
}

XMPPElement MembershipMessage::acceptance(const XMPPJID &me, const QString &groupId, const QString &groupname,
                                          const QString &applicant)
{
    return answer(XMPPElement("accept"), me, groupId, groupname, applicant, {});
}

XMPPElement MembershipMessage::rejection(const XMPPJID &me, const QString &groupId, const QString &groupname,
                                         const QString &applicant, const QString &reason)
{
    return answer(XMPPElement("decline").set("type", "apply"), me, groupId, groupname, applicant, reason);
}
