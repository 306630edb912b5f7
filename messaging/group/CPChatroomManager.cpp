#include "messaging/group/CPChatroomManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/TextUtils.h"
#include "messaging/chat/Asking.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/group/CPGroupInternal.h"
#include "messaging/group/MembershipGate.h"
#include "messaging/store/DXDBManager.h"

#include <QScopeGuard>

namespace {

DXDBManager &store() { return DXDBManager::sharedInstance(); }

}

CPChatroomManager::CPChatroomManager(CPChatManager &chat, XMPPMUC &rooms) : chat(chat), rooms(rooms)
{
    const auto ofJoinedRoom = [this, &rooms](auto signal, auto handle) {
        const auto look = [=, this](const QString &id, const auto &detail) {
            if (const CPChatroomPtr room = stays().joined.value(id))
                handle(room, detail);
        };
        connect(&rooms, signal, this, look, Qt::DirectConnection);
    };
    ofJoinedRoom(&XMPPMUC::occupantDidJoin,
                 [this](auto room, const QString &name) { emitLater(this, &Self::occupantDidJoin, room, name); });
    ofJoinedRoom(&XMPPMUC::occupantDidLeave,
                 [this](auto room, const QString &name) { emitLater(this, &Self::occupantDidLeave, room, name); });
    ofJoinedRoom(&XMPPMUC::didLoseRoom, [this](auto room, bool isDestroyed) {
        using enum CPChatroomBeKickedReason;
        this->chat.queue.async([=, this] { lose(room, isDestroyed ? Destroyed : BeRemoved); });
    });
    connect(&rooms, &XMPPMUC::didReceiveMembershipMessage, this, [this](const MembershipMessage &message) {
        if (message.kind == MembershipMessage::ChatroomInvitation && !message.error
            && MembershipGate::admits(this->rooms, message))
            emit didReceiveChatroomInvitationFrom(message.groupId, message.username, message.reason);
    });
    chat.addExtension(this);
}

CPResult<CPCursorResult<CPChatroomPtr>> CPChatroomManager::fetchChatroomsFromServerWithCursor(const QString &, qint64)
{
    if (const CPOutcome error = asking::checkLink(chat))
        return {.error = error};
    const RestReply reply = XDHttpManager::httpWithApiAfterAppkey({.path = "chatrooms"});
    if (reply.error)
        return {.error = reply.error};
    CPCursorResult<CPChatroomPtr> page{.cursor = safeStringValueForKey(reply.body, "cursor")};
    for (const XMPPGroupRoughInfo &entry : groupRoughInfoListFromDictionaries(reply.body["data"].toArray())) {
        if (const CPChatroomPtr room = CPChatroom::chatroomWithId(CPUsernameConverter::key2GroupId(entry.groupJid))) {
            room->group->info.change([&](CPGroupInfo &info) {
                info.groupSubject = entry.groupSubject;
                info.owner = entry.owner;
            });
            page.list << room;
        }
    }
    return {page};
}

CPChatroomResult CPChatroomManager::fetchChatroomInfo(const QString &id)
{
    const CPChatroomPtr room = CPChatroom::chatroomWithId(id);
    const CPOutcome error = room ? CPGroupInternal(rooms, room->group, true).fetchGroupInfoWithOccupants(true)
                                 : errors::ChatroomInvalidIDNULL;
    return {error ? nullptr : room, error};
}

CPResult<CPCursorResult<QString>> CPChatroomManager::fetchOccupantsForChatroom(const QString &id, const QString &,
                                                                               qint64)
{
    const CPChatroomPtr room = CPChatroom::chatroomWithId(id);
    if (!room || !room->group->info().hasFetchedMembers) {
        if (const CPOutcome error = fetchChatroomInfo(id).error)
            return {.error = error};
    }
    const CPGroupInfo info = room->group->info();
    return {{info.owner.isEmpty() ? info.members : info.members + QStringList{info.owner}}};
}

CPChatroomResult CPChatroomManager::joinChatroom(const QString &id)
{
    const std::stop_token session = chat.session();
    const CPChatroomPtr room = CPChatroom::chatroomWithId(id);
    if (!room || !chat.isLoggedIn())
        return {.error = room ? errors::NotLogin : errors::ChatroomInvalidIDNULL};
    if (room->isBusy.exchange(true))
        return {room, errors::TooManyOperationsCancelled};
    const QScopeGuard done([&] { room->isBusy = false; });

    // Its messages follow the room's answer at once.
    stays.change([&](Stays &all) {
        all.leaving.remove(id);
        if (!session.stop_requested())
            all.joined.insert(id, room);
    });
    const CPOutcome error = enter(room);
    stays.change([&](Stays &all) {
        if (all.joined.value(id) != room)
            return;
        if (!error)
            store().chatrooms.insertChatroom(room->group);
        else if (error->errorCode != errors::ServerNotReachable.code) // else he is let in when the link is back
            all.joined.remove(id);
    });
    return {room, error};
}

CPChatroomResult CPChatroomManager::leaveChatroom(const QString &id)
{
    if (!isValidGroupId(id))
        return {.error = errors::ChatroomInvalidIDNULL};
    const CPChatroomPtr room = stays().joined.value(id);
    if (!room)
        return {.error = asking::checkLink(chat).value_or(errors::ChatroomNotJoined)};
    if (room->isBusy.exchange(true))
        return {room, errors::TooManyOperationsCancelled};
    const QScopeGuard done([&] { room->isBusy = false; });

    stays.change([&](Stays &all) { all.leaving << id; });
    if (const CPOutcome refusal = asking::checkLink(chat))
        return {.error = refusal};
    const CPOutcome error = rooms.leaveRoom(id);
    if (error)
        qCWarning(chirpa, "can't leave the chatroom:%s.", qPrintable(id));
    else
        forget(room);
    return {room, error};
}

bool CPChatroomManager::forget(const CPChatroomPtr &room)
{
    const QString id = room->chatroomId();
    const bool wasJoined = stays.change([&](Stays &all) {
        if (all.joined.value(id) != room)
            return false;
        all.joined.remove(id);
        all.leaving.remove(id);
        store().chatrooms.deleteChatroom(id, false);
        return true;
    });
    if (wasJoined)
        chat.offlineMessageBuffer.clearOfflineMessagesForChatter({id, CPMessageType::ChatRoom});
    return wasJoined;
}

void CPChatroomManager::lose(const CPChatroomPtr &room, CPChatroomBeKickedReason reason)
{
    if (forget(room))
        emitLater(this, &Self::beKickedOutFromChatroom, room, reason);
}

void CPChatroomManager::leaveAllJoinedChatrooms()
{
    if (!chat.options.isAutoLeaveChatroomWhenLogin() || !chat.isConnected())
        return;
    const QString account = store().loginAccount();
    const QList<CPGroupPtr> stored = store().chatrooms.fetchAllChatroomsForAccount(account);
    for (const CPGroupPtr &room : stored)
        rooms.leaveRoomWithoutWaiting(room->groupId);
    if (!stored.isEmpty())
        store().chatrooms.deleteAllChatroomsForLoginAccount(account);
    stays.change([](Stays &all) { all.joined.clear(); });
}

void CPChatroomManager::clearMemory()
{
    stays = Stays();
    CPChatroom::forgetAll();
}

// A new stream is in no room.
void CPChatroomManager::didReconnect()
{
    const Stays now = stays();
    for (const CPChatroomPtr &room : now.joined)
        if (now.leaving.contains(room->chatroomId()))
            asyncLeaveChatroom(room->chatroomId());
        else
            workerPool()->start([=, this] { rejoin(room); });
}

CPOutcome CPChatroomManager::enter(const CPChatroomPtr &room)
{
    const std::lock_guard lock(room->entering);
    return CPGroupInternal(rooms, room->group, true).joinWithNick();
}

// After a reconnection a message may be faster than rejoin().
void CPChatroomManager::willSendTo(const ConversationId &chatter)
{
    const CPChatroomPtr room = stays().joined.value(chatter.name);
    if (room && isJoined(chatter.name, chatter.type))
        (void)enter(room);
}

void CPChatroomManager::rejoin(const CPChatroomPtr &room)
{
    if (!isJoined(room->chatroomId(), CPMessageType::ChatRoom))
        return;
    const CPOutcome error = enter(room);
    if (!error) // it may be the first time
        store().chatrooms.insertChatroom(room->group);
    using enum CPChatroomBeKickedReason;
    // A link that broke again brings another reconnection; a join that was called off has lost nothing.
    const QList<qint64> noVerdicts{errors::ServerNotReachable.code, errors::TooManyOperationsCancelled.code};
    if (error && !noVerdicts.contains(error->errorCode))
        lose(room, error->errorCode == errors::NotFound.code ? Destroyed : BeRemoved);
}

bool CPChatroomManager::isJoined(const QString &id, CPMessageType type)
{
    const Stays now = stays();
    return type == CPMessageType::ChatRoom && now.joined.contains(id) && !now.leaving.contains(id);
}
