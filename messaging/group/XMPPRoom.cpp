#include "messaging/group/XMPPRoom.h"

#include "messaging/xmpp/Addresses.h"
#include "messaging/xmpp/XMPPManager.h"

namespace {

const QString kick = "chirpa_occupants_kick";

QString idWith(const QString &tag = {}) { return XMPPManager::generateUUID() + (tag.isEmpty() ? "" : '_' + tag); }

XMPPElement item(const char *what, const QString &value, const QString &name)
{
    return XMPPElement("item").set(what, value).set("jid", addresses::ofUser(name));
}

QList<XMPPElement> affiliations(const QString &affiliation, const QStringList &names)
{
    QList<XMPPElement> items;
    for (const QString &name : names)
        items << item("affiliation", affiliation, name);
    return items;
}

XMPPElement withReason(XMPPElement payload, const QString &reason)
{
    return XMPPElement("x", muc::user).add(reason.isEmpty() ? payload : payload.addText("reason", reason));
}

const XMPPElement &formOf(const XMPPElement &answer)
{
    return answer.child("query", muc::owner).child("x", muc::forms);
}

}

QList<int> muc::statusCodes(const XMPPElement &stanza)
{
    QList<int> codes;
    for (const XMPPElement &status : stanza.child("x", user).childrenNamed("status"))
        codes << status.attribute("code").toInt();
    return codes;
}

bool muc::tellsOfDestruction(const XMPPElement &stanza)
{
    const XMPPElement &x = stanza.child("x", user), &item = x.child("item");
    return x.has("destroy") && item.attribute("affiliation") == u"none" && item.attribute("role") == u"none";
}

XMPPRoom::XMPPRoom(const QString &groupId) : roomJID(CPUsernameConverter::groupId2Key(groupId)) {}

XMPPElement XMPPRoom::joinRoomUsingNickname(const QString &nickname, const XMPPElement &history,
                                            const QString &password) const
{
    XMPPElement x("x", muc::base);
    if (history)
        x.add(history);
    if (!password.isEmpty())
        x.addText("password", password);
    return changeNickname(nickname).add(x).add(XMPPElement("join", muc::base));
}

XMPPElement XMPPRoom::createRoomWithNickname(const QString &nickname) const
{
    return changeNickname(nickname).add(XMPPElement("x", muc::base)).add(XMPPElement("create", muc::base));
}

XMPPElement XMPPRoom::changeNickname(const QString &nickname) const
{
    return XMPPElement::presence({}, roomJID.bare() + '/' + nickname);
}

XMPPElement XMPPRoom::leaveRoom(const QString &nickname) const
{
    return changeNickname(nickname).set("type", "unavailable");
}

XMPPElement XMPPRoom::query(const QString &type, const QString &id, const QString &xmlns,
                            const QList<XMPPElement> &children) const
{
    XMPPElement query("query", xmlns);
    query.children = children;
    return XMPPElement::iq(type, roomJID.bare(), id).add(query);
}

XMPPElement XMPPRoom::fetchConfigurationForm(const QString &tag) const { return query("get", idWith(tag), muc::owner); }

XMPPElement XMPPRoom::configureRoomUsingOptions(const XMPPElement &answer, const QMap<QString, QString> &values,
                                                const QString &tag) const
{
    XMPPElement form = formOf(answer) ? formOf(answer) : XMPPElement("x", muc::forms);
    for (XMPPElement &field : form.children) {
        const auto value = std::ranges::find(field.children, QString("value"), &XMPPElement::name);
        if (const QString name = field.attribute("var"); values.contains(name) && value != field.children.end())
            value->text = values[name];
    }
    return query("set", idWith(tag), muc::owner, {form.set("type", "submit")});
}

bool XMPPRoom::hasField(const XMPPElement &answer, const QString &name)
{
    return std::ranges::any_of(formOf(answer).children, [&](const XMPPElement &field) {
        return field.attribute("var") == name && field.has("value");
    });
}

XMPPElement XMPPRoom::destroyRoom() const { return query("set", idWith(), muc::owner, {XMPPElement("destroy")}); }

XMPPElement XMPPRoom::editRoomPrivileges(const QList<XMPPElement> &items, const QString &id) const
{
    return query("set", id, muc::admin, items);
}

XMPPElement XMPPRoom::kickOccupants(const QStringList &names) const
{
    QList<XMPPElement> items;
    for (const QString &name : names)
        items << item("affiliation", "none", name) << item("role", "none", name);
    return editRoomPrivileges(items, idWith(kick));
}

std::pair<XMPPElement, XMPPElement> XMPPRoom::kickOccupantsWithUsername(const QStringList &names) const
{
    QList<XMPPElement> roles;
    for (const QString &name : names)
        roles << XMPPElement("item").set("role", "none").set("nick", name);
    const QString id = idWith();
    return {editRoomPrivileges(affiliations("none", names), id), editRoomPrivileges(roles, id + '_' + kick)};
}

XMPPElement XMPPRoom::blockOccupants(const QStringList &names) const
{
    return editRoomPrivileges(affiliations("outcast", names), idWith("chirpa_occupants_block"));
}

XMPPElement XMPPRoom::unblockOccupants(const QStringList &names) const
{
    return editRoomPrivileges(affiliations("none", names), idWith("chirpa_occupants_unblock"));
}

XMPPElement XMPPRoom::changeAffiliation(const QString &affiliation, const QStringList &names) const
{
    return editRoomPrivileges(affiliations(affiliation, names), idWith("chirpa_occupants_change_affiliation"));
}

XMPPElement XMPPRoom::fetchOccupantsByAffiliation(const QString &affiliation, bool isAlone) const
{
    return query("get", idWith("fetch_list_by_affiliation_" + affiliation + (isAlone ? "_end" : "")), muc::admin,
                 {XMPPElement("item").set("affiliation", affiliation)});
}

XMPPElement XMPPRoom::fetchRoomInfoWithOccupants(bool withOccupants) const
{
    return query("get", idWith() + (withOccupants ? ".1" : ".0"), muc::discoInfo);
}

XMPPElement XMPPRoom::searchRoom() const { return query("get", idWith(), muc::discoInfo); }

XMPPElement XMPPRoom::inviteUser(const QString &name, const QString &message) const
{
    return XMPPElement::message({}, roomJID.bare())
        .add(withReason(XMPPElement("invite").set("to", addresses::ofUser(name)), message));
}

XMPPElement XMPPRoom::sendApplyJoinFrom(const XMPPJID &me, const QString &owner, const QString &roomName,
                                        const QString &message) const
{
    const XMPPElement apply =
        XMPPElement("apply").set("to", roomJID.full()).set("from", me.bare()).set("toNick", roomName);
    return XMPPElement::message({}, addresses::ofUser(owner), idWith())
        .set("from", me.full())
        .add(withReason(apply, message));
}

XMPPElement XMPPRoom::changeRoomSubject(const XMPPJID &me, const QString &subject) const
{
    return XMPPElement::message("groupchat", roomJID.bare(), idWith())
        .set("from", me.full())
        .addText("subject", subject);
}

XMPPElement XMPPRoom::sendMessageWithBody(const QString &body) const
{
    return XMPPElement::message("groupchat", roomJID.bare()).addText("body", body);
}
