#include "messaging/group/XMPPMUC.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/group/XMPPRoom.h"
#include "messaging/xmpp/ChatStanzas.h"
#include "messaging/xmpp/XMPPManager.h"

using asking::failure;

namespace {

const QString leaving = "change_role_action";

CPConfigManager &config() { return CPConfigManager::shareManager(); }
QString addressOf(const QString &groupId) { return XMPPRoom(groupId).roomJID.bare(); }
QString keyOf(const QString &action, const QString &groupId) { return action + '_' + XMPPRoom(groupId).roomJID.user(); }

CPError errorWithElement(const XMPPElement &error, const QString &description)
{
    switch (const int code = error.attribute("code").toInt()) {
    case 404: return errors::NotFound;
    case 407: return errors::GroupJoinNeedRequired;
    case 500: return errors::ServerMaxCountExceeded;
    default: return {code, description};
    }
}

}

XMPPMUC::XMPPMUC(ChatCore &chat) : chat(chat)
{
    const auto didReceiveMessage = [this](const XMPPElement &message) {
        if (auto known = MembershipMessage::read(message, config().loginAccount())) {
            known->hasWaited = stanzas::isOfflineMessage(message);
            emit didReceiveMembershipMessage(*known);
        }
    };
    const XMPPManager *link = &chat.link;
    connect(link, &XMPPManager::streamDidReceiveMessage, this, didReceiveMessage, Qt::DirectConnection);
    connect(link, &XMPPManager::streamDidReceivePresence, this, &XMPPMUC::didReceivePresence, Qt::DirectConnection);
    connect(link, &XMPPManager::streamDidClose, this, &XMPPMUC::streamDidClose, Qt::DirectConnection);
}

CPResult<QString> XMPPMUC::joinRoom(const QString &groupId, const QString &nickname)
{
    return enter(groupId, nickname, false);
}

CPResult<QString> XMPPMUC::createRoom(const QString &groupId, const QString &nickname)
{
    return enter(groupId, nickname, true);
}

CPResult<QString> XMPPMUC::enter(const QString &groupId, const QString &nickname, bool isNew)
{
    const XMPPRoom room(groupId);
    const QString address = room.roomJID.bare();
    const QString key = keyOf(isNew ? "create_group_action" : "join_group_action", groupId);
    static std::atomic<int> stays = 0;
    const int number = ++stays;
    const bool isNeedJoin = rooms.change([&](auto &all) {
        const bool isOutside = !all.contains(address);
        if (isOutside)
            all.insert(address, {groupId, nickname, key, number});
        return isOutside;
    });
    if (!isNeedJoin)
        return {};

    const CPSemaphoreWaitInfo wait = chat.semaphoreTracker.wait(key, asking::patience, [&] {
        if (!chat.link.send(isNew ? room.createRoomWithNickname(nickname) : room.joinRoomUsingNickname(nickname)))
            chat.semaphoreTracker.signal(key, failure(errors::ServerNotReachable));
    });
    if (wait.error()) {
        // Who was called off may find that the account has come back already.
        rooms.change([&](auto &all) { return all.value(address).number == number && all.remove(address); });
        return {.error = wait.error()};
    }
    // The room of another group must not be given this one's configuration.
    if (isNew && !wait.info["isNew"].toBool())
        return {.error = errors::Existed};
    return {wait.info["nickname"].toString()};
}

CPOutcome XMPPMUC::leaveRoom(const QString &groupId)
{
    const Stay stay = rooms().value(addressOf(groupId));
    if (stay.groupId.isEmpty() || !stay.entering.isEmpty()) {
        leaveRoomWithoutWaiting(groupId);
        return {};
    }
    const QString key = keyOf(leaving, groupId);
    const auto send = [&] {
        if (!chat.link.send(XMPPRoom(groupId).leaveRoom(stay.nickname)))
            chat.semaphoreTracker.signal(key, failure(errors::ServerNotReachable));
    };
    const CPOutcome error = chat.semaphoreTracker.wait(key, asking::patience, send).error();
    // The server may have let the account out all the same, so the room is entered or left anew.
    if (error)
        rooms.change([&](auto &all) { return all.remove(addressOf(groupId)); });
    return error;
}

void XMPPMUC::leaveRoomWithoutWaiting(const QString &groupId)
{
    const Stay stay = rooms.change([&](auto &all) { return all.take(addressOf(groupId)); });
    chat.semaphoreTracker.cancel(stay.entering);
    chat.link.send(XMPPRoom(groupId).leaveRoom(stay.nickname.isEmpty() ? config().loginAccount() : stay.nickname));
}

CPResult<XMPPElement> XMPPMUC::ask(const QString &action, const QString &groupId, const XMPPElement &iq,
                                   const asking::Terms &terms)
{
    CPResult<XMPPElement> answer = asking::ask(chat, keyOf(action, groupId), iq, terms);
    if (answer.value.type() == u"error") {
        const XMPPElement &error = answer.value.child("error"), &text = error.child("text");
        answer.error = errorWithElement(error, text ? QString::fromUtf8(text.toXml()) : QString());
    }
    return answer;
}

void XMPPMUC::didReceivePresence(const XMPPElement &presence)
{
    const Stay stay = rooms().value(presence.from().bare());
    if (stay.groupId.isEmpty())
        return;
    const QString type = presence.type().toLower(), nickname = presence.from().resource();
    const QList<int> codes = muc::statusCodes(presence);
    const bool isOwn = nickname == stay.nickname
        || std::ranges::any_of(codes, [](int code) { return code == 110 || code == 201 || code == 210; });

    if (type == u"error") {
        const XMPPElement &error = presence.child("error");
        if (presence.has("join") || presence.has("create"))
            chat.semaphoreTracker.signal(stay.entering, failure(errorWithElement(error, error.child("text").text)));
    } else if (isOwn) {
        didReceiveOwnPresence(presence, stay);
    } else if (!nickname.isEmpty() && (type.isEmpty() || type == u"available")) {
        // Before the account is let in, the room names those who are inside.
        if (stay.entering.isEmpty())
            emit occupantDidJoin(stay.groupId, nickname);
    } else if (!nickname.isEmpty() && type == u"unavailable") {
        emit occupantDidLeave(stay.groupId, nickname);
    }
}

void XMPPMUC::didReceiveOwnPresence(const XMPPElement &presence, const Stay &stay)
{
    const QString type = presence.type().toLower(), address = presence.from().bare();
    const QString nickname = presence.from().resource();
    const QList<int> codes = muc::statusCodes(presence);
    if (type.isEmpty() || type == u"available") {
        rooms.change([&](auto &all) {
            if (all.contains(address))
                all[address] = {stay.groupId, nickname, {}, stay.number};
        });
        chat.semaphoreTracker.signal(stay.entering, {{"nickname", nickname}, {"isNew", codes.contains(201)}});
        return;
    }
    // While it enters, this is the end of an earlier stay; and a new nickname is no end.
    if (type != u"unavailable" || !stay.entering.isEmpty() || codes.contains(303) || codes.contains(210))
        return;
    rooms.change([&](auto &all) { return all.remove(address); });
    if (!chat.semaphoreTracker.signal(keyOf(leaving, stay.groupId)))
        emit didLoseRoom(stay.groupId, muc::tellsOfDestruction(presence));
}

void XMPPMUC::streamDidClose()
{
    for (const Stay &stay : rooms.change([](auto &all) { return std::exchange(all, {}); }))
        for (const QString &key : {stay.entering, keyOf(leaving, stay.groupId)})
            chat.semaphoreTracker.signal(key, failure(errors::ServerNotReachable));
}

XMPPMUC::List XMPPMUC::discoverServices()
{
    return fetchItems("fetch_services_action", config().sdkConfig().chatDomain, {});
}

XMPPMUC::List XMPPMUC::fetchMyRoomsList()
{
    return fetchItems("fetch_myGroups_action", config().sdkConfig().groupDomain, {});
}

XMPPMUC::List XMPPMUC::fetchAllPublicRoomList()
{
    return fetchItems("fetch_publicGroups_action", config().sdkConfig().groupDomain, config().appkey());
}

XMPPMUC::List XMPPMUC::fetchAllChatroomsList()
{
    return fetchItems("fetch_chatrooms_action", config().sdkConfig().groupDomain, config().appkey() + ":chatroom");
}

XMPPMUC::List XMPPMUC::fetchItems(const QString &action, const QString &domain, const QString &node)
{
    XMPPElement query("query", muc::discoItems);
    if (!node.isEmpty())
        query.set("node", node);
    const auto [answer, error] = ask(action, {}, XMPPElement::iq("get", domain).add(query));
    List list{.error = error};
    for (const XMPPElement &item : answer.child("query", muc::discoItems).childrenNamed("item"))
        list.value << XMPPGroupRoughInfo{XMPPJID(item.attribute("jid")).bare(), item.attribute("name"), {}};
    return list;
}

bool XMPPMUC::checkRoomExistency(const QString &groupId)
{
    return !ask("check_room_action", groupId, XMPPRoom(groupId).searchRoom()).error;
}
