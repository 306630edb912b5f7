/*
 * Keeps one room: who is in it, its sessions, and the published and recorded state. A client comes
 * in through enter, which tells the others before it registers him, and goes through leave, which
 * takes him out of the sessions first. In between, his requests come to handle, where isAllowed
 * holds back what an attendee may not do before the matching handler changes the state and tells
 * the room. Some handlers look up the sender in the roster unchecked, so only requests of
 * registered users may get there.
 */
#include "service/classroom/Room.h"

#include "classroom/conference/units/RoomModuleUnits.h"
#include "classroom/room/routine/Broadcast.h"
#include "classroom/room/routine/Rollcall.h"
#include "classroom/room/routine/RoomMessages.h"
#include "classroom/room/routine/RoomSwitches.h"
#include "service/classroom/Conference.h"

namespace service::classroom {

namespace {

// A client's id in a room ends in 21, so in a session of type 20 it ends in 41, still inside the
// low byte.
constexpr std::uint16_t lastSessionType = 20;
// A roster of 1200 goes out as three messages, of 500, 500 and 200 records.
constexpr std::size_t rosterAtOnce = 500;
constexpr std::array staffKeys{Broadcast::beginTimeKey, Rollcall::endTimeKey, "chat.mode"};

template <class Unit, class... Units>
constexpr bool isOneOf = (std::same_as<Unit, Units> || ...);

}

Room::Room(std::uint32_t id, std::uint32_t creator, const std::vector<ResourceItem> &wanted, Switchboard &board,
           BlockCache &files)
    : Group(id, board), creator(creator), files(files)
{
    // Three of the four names share this channel, so whoever listens under one of them hears what
    // is sent to the others.
    const std::uint32_t all = board.openChannel();
    addChannel("GEN_ROOM_DEF_CHANN_GET_A", all);
    addChannel("GEN_ROOM_DEF_CHANN_GET_V", board.openChannel());
    addChannel("GEN_ROOM_DEF_CHANN_A_SVR", all);
    addChannel("GEN_ROOM_DEF_CHANN_A", all);
    for (const ResourceItem &resource : wanted)
        apply(std::vector{ResourceUpdate{UT_ADD, resource}});
}

Session *Room::openSession(std::uint16_t type, const std::vector<ResourceItem> &wanted)
{
    // A user's id in a session of type 0 would be his id in the room.
    if (type == 0 || type > lastSessionType)
        return nullptr;
    // A type that is already open gives the session that is there, and `wanted` is ignored. The
    // map does not move its entries, so the pointer stays good until the session is erased.
    return &sessions.try_emplace(type, *this, type, wanted, board).first->second;
}

Session *Room::session(std::uint32_t type)
{
    const auto found = sessions.find(type);
    return found == sessions.end() ? nullptr : &found->second;
}

void Room::enter(std::uint32_t nodeId, const CUserInfo &user)
{
    // He may be registered already. He is out of the set while the others are told, so that his
    // own arrival does not go to him.
    users.erase(user.confUserId);
    tellAll(CUcRosterNotifyRoom{.source = id, .updates = {{UT_ADD, user}}});
    users.insert(user.confUserId);
    board.send(nodeId,
               CUcSvrRegisterRoomRspn{.source = id, .userId = user.confUserId, .roomId = id, .resources = resources});
    // Unasked: the others can speak to him from now on, and he takes whom he does not know for the server.
    roster.erase(user.confUserId);
    // His own record goes into the roster only after this, so the list that he gets leaves him
    // out.
    sendRoster(user.confUserId);
    roster[user.confUserId] = user;
}

void Room::sendRoster(std::uint32_t user) const
{
    for (auto entry = roster.begin(); entry != roster.end();) {
        CUcRosterNotifyRoom part{.source = id};
        for (; entry != roster.end() && part.updates.size() < rosterAtOnce; ++entry)
            part.updates.push_back({UT_ADD, entry->second});
        board.send(user, std::move(part));
    }
}

void Room::leave(std::uint32_t user)
{
    // A session knows him by his room id plus its type: 21 in the low byte becomes 25 in a session
    // of type 4.
    for (auto &[type, session] : sessions)
        if (session.has(user + type))
            session.leave(user + type);
    removeUser<CUcUpdateResourceRoomRspn, CUcSvrRoomToken_Rspn>(user);
    // He must have a record here: extract gives an empty handle for an unknown id, and mapped may
    // not be called on that.
    tellAll(CUcRosterNotifyRoom{.source = id, .updates = {{UT_REMOVE, roster.extract(user).mapped()}}});
}

void Room::leave(const Member &member)
{
    if (const std::uint32_t user = userOf(member))
        leave(user);
}

std::uint32_t Room::userOf(const Member &member) const
{
    // Compares the owners of the registered ids by address, so it finds him only as long as the
    // switchboard still holds his ids.
    const auto found = std::ranges::find(users, &member, [this](auto user) { return board.owner(user); });
    return found != users.end() ? *found : 0;
}

void Room::broadcast(const std::string &text)
{
    CUcRoomAppDataBase carrier{.source = id};
    if (Encode(CUcRoomModuleBroadmsgNotify{CDataPackage(text)}, carrier.data) == UC_OK)
        tellAll(carrier);
}

// An id from a session is first brought back to the one in the room. The check comes before at,
// which throws for an id without a record.
bool Room::isStaff(std::uint32_t user) const { return has(inRoom(user)) && roster.at(inRoom(user)).role & ROLE_STAFF; }

bool Room::mayListen(std::uint32_t user, std::uint32_t channel) const
{
    return isStaff(user)
        || std::ranges::none_of(sessions, [&](const auto &entry) { return entry.second.isForStaff(channel); });
}

// Whoever comes first gives the room its switches. From then on they are the staff's. Anybody may take the token.
bool Room::mayAttendeeMake(std::uint32_t attendee, const ResourceUpdate &update) const
{
    const std::uint16_t number = update.resource.type;
    return number == RoomMessages::tokenResource || (!RoomSwitches::IsForStaff(number) && isOpenTo(attendee, update));
}

// Settled by type at compile time. A type that no list here names reaches the last return and is
// allowed to attendees, so a new order that is only for the staff has to be added there as well as
// to handle.
template <class Unit>
bool Room::isAllowed(const Unit &request) const
{
    if (isStaff(request.source))
        return true;
    if constexpr (isOneOf<Unit, CUcUserStatusRoomRqst, CUcSvrSetUserSortRoomRqst>)
        return request.userId == request.source;
    // One update that he may not make, or too many of them, and the whole request is dropped.
    if constexpr (isOneOf<Unit, CUcUpdateResourceRoomRqst>)
        return request.updates.size() <= mostOfAttendee
            && std::ranges::all_of(request.updates,
                                   [&](const auto &update) { return mayAttendeeMake(request.source, update); });
    if constexpr (isOneOf<Unit, CUcSvrRoomUserData_Rqst>)
        return std::ranges::none_of(staffKeys, [&](std::string_view key) { return request.key.ends_with(key); });
    return !isOneOf<Unit, CUcSvrSetUserRoleRoomRqst, CUcSvrSetUserPriRoomRqst, CUcSvrRoomLockRqst, CUcRoomEjectUserRqst,
                    CUcSvrRoomEjectUser_rqst, CUcSvrRoomPublish_Rqst, CUcSvrRoomRecord_Rqst, CUcSvrRoomShutUp_rqst,
                    CUcSvrRoomCreateSessRqst, CUcSvrRoomDestorySessRqst>;
}

void Room::handle(const AnyPdu &request)
{
    request
        .Dispatch<CUcSvrRoomappData, CUcSvrUnRegisterRoomRqst, CUcSvrRoomRosterApplyRq, CUcRosterNotifyRoom,
                  CUcSvrSetUserRoleRoomRqst, CUcSvrSetUserPriRoomRqst, CUcUserStatusRoomRqst, CUcSvrSetUserSortRoomRqst,
                  CUcUpdateResourceRoomRqst, CUcSvrRoomCreateSessRqst, CUcSvrRoomDestorySessRqst, CUcSvrRoomLockRqst,
                  CUcRoomEjectUserRqst, CUcSvrRoomEjectUser_rqst, CUcSvrRoomShutUp_rqst, CUcSvrRoomPublish_Rqst,
                  CUcSvrRoomRecord_Rqst, CUcSvrRoomToken_Rqst, CUcSvrRoomUserData_Rqst, CUcSvrRoomInviteTeleUser>(
            [this](const auto &unit) {
                if (isAllowed(unit))
                    on(unit);
            });
}

void Room::on(const CUcSvrUnRegisterRoomRqst &request)
{
    leave(request.source);
    // Has to come before the release, because send finds his link through the owner of his id,
    // which release erases.
    board.send(request.source, CUcSvrUnRegisterRoomRspn{.source = id});
    if (creator != 0)
        board.release(request.source); // he gets another when he comes again, and there are not endlessly many
}

// Of the roster he lacks only himself. That goes first: a client without a roster puts the sessions off for a second.
void Room::on(const CUcSvrRoomRosterApplyRq &request)
{
    board.send(request.source, CUcRosterNotifyRoom{.source = id, .updates = {{UT_ADD, roster.at(request.source)}}});
    CUcSvrRoomCreateSessNotify all{.source = id};
    for (const auto &[type, session] : sessions)
        all.sessions.push_back({session.id, session.id, 0, session.type});
    if (!sessions.empty())
        board.send(request.source, all);
    tellState<CUcSvrRoomTokenListNotify, CUcSvrRoomUserDataListNotify>(request.source);
    if (published)
        board.send(request.source, *published);
    if (recorded)
        board.send(request.source, *recorded);
}

// Whatever ids and rights the record names, they stay the sender's own.
void Room::on(const CUcRosterNotifyRoom &request)
{
    // Only the first update is looked at, and anything but a change of a record is ignored.
    if (request.updates.empty() || request.updates.front().action != UT_MODIFY)
        return;
    CUserInfo &known = roster.at(request.source);
    // The whole record is replaced, then the fields that are not his to set are put back. A new
    // field that clients must not choose has to be restored here too.
    const CUserInfo before = std::exchange(known, request.updates.front().user);
    known.confUserId = request.source;
    known.m_dwUserID = before.m_dwUserID;
    known.role = before.role;
    known.privileges = before.privileges;
    tellAll(CUcRosterNotifyRoom{.source = request.source, .updates = {{UT_MODIFY, known}}});
}

// Sets one field of the record that the answer names, then sends that answer to all. For a user
// who is not here nothing changes and nobody is answered, not even the one who asked.
template <class Field, class Answer>
void Room::change(Field CUserInfo::*field, Field value, const Answer &answer)
{
    if (!has(answer.userId))
        return;
    roster.at(answer.userId).*field = value;
    tellAll(answer);
}

// He keeps it when he comes back.
void Room::on(const CUcSvrSetUserRoleRoomRqst &request)
{
    // The switchboard reads this copy of the role to tell attendees' data from other data, while
    // isStaff reads the roster, so both are set.
    if (has(request.userId))
        board.owner(request.userId)->guest->role = request.role;
    change(&CUserInfo::role, request.role,
           CUcSvrSetUserRoleRoomRspn{request.source, 0, request.source, request.userId, request.role});
}

void Room::on(const CUcSvrSetUserPriRoomRqst &request)
{
    change(&CUserInfo::privileges, request.privileges,
           CUcSvrSetUserPriRoomRspn{request.source, 0, request.userId, request.privileges});
}

void Room::on(const CUcUserStatusRoomRqst &request)
{
    change(&CUserInfo::status, request.status,
           CUcUserStatusRoomRspn{request.source, 0, request.userId, request.status});
}

void Room::on(const CUcSvrSetUserSortRoomRqst &request)
{
    change(&CUserInfo::order, request.order,
           CUcSvrSetUserSortRoomRspn{request.source, 0, request.source, request.userId, request.order});
}

void Room::on(const CUcUpdateResourceRoomRqst &request)
{
    updateResources<CUcUpdateResourceRoomRspn>(request.source, request.updates);
}

void Room::on(const CUcSvrRoomCreateSessRqst &request)
{
    // Asked before openSession, which would create it. If it was there already, the sender gets
    // its present resources and the others hear nothing.
    const bool isNew = !session(request.sessionType);
    const Session *const opened = openSession(request.sessionType, request.resources);
    CUcSvrRoomCreateSessRspn answer{.source = id, .userId = request.source, .sessionType = request.sessionType};
    if (!opened) {
        answer.result = UC_ERROR_INVALID_ARGUMENT;
        return board.send(request.source, answer);
    }
    answer.svrId = answer.rootSvrId = opened->id;
    answer.resources = opened->resources;
    board.send(request.source, answer);
    if (isNew)
        tellAll(CUcSvrRoomCreateSessNotify{.source = id, .sessions = {{opened->id, opened->id, 0, opened->type}}});
}

void Room::on(const CUcSvrRoomDestorySessRqst &request)
{
    CUcRoomSvrDestorySessRspn answer{
        .source = request.source, .userId = request.source, .sessionType = request.sessionType};
    if (sessions.erase(request.sessionType))
        return tellAll(answer);
    answer.result = UC_ERROR_NOT_FOUND;
    board.send(request.source, answer);
}

// The resource is for those who come later.
void Room::on(const CUcSvrRoomLockRqst &request)
{
    // Any value but 0 locks. With 5, the answer repeats the 5, while the resource gets the id 1.
    isLocked = request.lock != 0;
    tellAll(CUcSvrRoomLockRspn{.source = request.source, .lock = request.lock});
    updateResources<CUcUpdateResourceRoomRspn>(id, {{UT_ADD, {.type = RoomSwitches::Lock, .id = isLocked}}});
}

void Room::eject(const CUcRoomEjectUserRqst &request)
{
    if (has(request.userId))
        board.send(request.userId, request);
    putOut(request.userId);
}

void Room::on(const CUcSvrRoomEjectUser_rqst &request)
{
    // Goes out before the removal, so that he hears it along with the others.
    tellAll(request);
    putOut(request.userId);
}

// Out of the root room is out of the conference.
void Room::putOut(std::uint32_t user)
{
    // The owner is looked up only for a user of this room; an id that is not registered here puts
    // nobody out.
    Member *const member = has(user) ? board.owner(user) : nullptr;
    if (member && creator == 0)
        member->conference->putOut(*member);
    else if (member)
        leave(user);
}

void Room::on(const CUcSvrRoomShutUp_rqst &request)
{
    tellAll(CUcSvrRoomShutUp_Notify{request.source, 0, request.first, request.second});
}

void Room::on(const CUcSvrRoomPublish_Rqst &request)
{
    // Replaces what was published before, and is kept for those who ask for the roster later.
    published = {.source = id, .second = request.source, .first = request.first};
    tellAll(*published);
}

// The state is shared, but nothing is recorded: a recording that stops has no address.
void Room::on(const CUcSvrRoomRecord_Rqst &request)
{
    constexpr std::uint32_t stop = 2;
    recorded = {.source = id, .second = request.source, .state = request.recordType};
    tellAll(*recorded);
    if (request.recordType == stop)
        tellAll(CUcSvrRoomRecord_Status{.source = id, .action = stop});
}

// There is no telephone here.
void Room::on(const CUcSvrRoomInviteTeleUser &request)
{
    board.send(request.source, CUcSvrRoomTeleStatusNotify{.source = id, .status = UC_ERROR_NOT_AVAILABLE});
}

}
