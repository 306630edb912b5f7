/*
 * Keeps the members and rooms of one conference and decides where each request goes. join() gives
 * a member his node id and tells him the rooms; after that handle() takes his requests, answers
 * those about the conference itself and leaves the others to route(), which picks a room, a
 * session or the file cache by the id of the sender. The board knows which member owns an id, and
 * messages to an id go through it, so an answer to somebody who leaves must be sent before his ids
 * are released. The root room is opened first and has the lowest id, which is why the first entry
 * of the map stands for it.
 */
#include "service/classroom/Conference.h"

#include "classroom/conference/routing/ConfParam.h"
#include "classroom/room/base/UserInfo.h"
#include "service/classroom/Timetable.h"

using namespace std::chrono_literals;

namespace service::classroom {

namespace {

// The id is raised before it is used, so the root room is 0x10000100 and the next one 0x10000200.
// Session 7 of the root room then has the channel 0x10000107. The value itself belongs to no room
// and serves as the source of messages from the conference.
constexpr std::uint32_t rootId = 0x10000000; // rooms follow it in steps of 256, and sessions their room
// Counts the root room too, which leaves 31 for the members to open.
constexpr std::size_t mostRooms = 32;

}

Conference::Conference(const Classroom &classroom, std::uint32_t serverNumber, const Reception &reception,
                       const std::string &blocksUrl)
    : blocksKey(newKey()), board(serverNumber),
      cache(board, classroom.blocksByUrl ? blocksUrl + "&key=" + blocksKey : ""), reception(reception),
      token(std::random_device()() >> 1), lastRoomId(rootId)
{
    Room &root = openRoom(0, {});
    root.recordings = classroom.recordings;
    for (const std::uint16_t type : classroom.sessions)
        root.openSession(type);
}

Room &Conference::openRoom(std::uint32_t creator, const std::vector<ResourceItem> &resources)
{
    // The number only grows, so the id of a room that was ended is not given out again, and the
    // root room stays first in the map.
    lastRoomId += 256;
    return rooms.try_emplace(lastRoomId, lastRoomId, creator, resources, board, cache).first->second;
}

std::shared_ptr<Member> Conference::join(Link &link, const CUcSvrJoinConfRqst &request, std::shared_ptr<Guest> guest,
                                         const std::string &address)
{
    Room &root = rootRoom();
    // The client's flag alone does not help him past a lock: the server must remember him as well,
    // and putOut() makes it forget.
    const bool isBack = (request.confFlag & CONF_FLAG_REJOIN) && guest->hasBeenIn;
    const bool isLockedOut = root.isLocked && !isBack && !(guest->role & ROLE_LEADER);
    const auto member = std::make_shared<Member>(this, guest, &link);
    // Somebody who is locked out gets no id, just like somebody for whom the board has none left.
    // The check for 0 below covers both, and only the result tells them apart.
    if (!isLockedOut)
        member->nodeId = board.newBase(*member);
    if (member->nodeId == 0) {
        link.send(CUcSvrJoinConfRspn{.result = isLockedOut ? RoomLocked : NoRoom});
        return nullptr;
    }
    member->isBack = isBack;
    members[member->nodeId] = member;
    guest->hasBeenIn = true;
    CUcSvrJoinConfRspn answer{UC_OK, member->nodeId, rootId, rootId, root.id, root.id, {address}};
    answer.confResources = {{.type = RESOURCE_CHANNEL, .description = "GEN_CONF_DEF_CHANN", .id = channel},
                            {.type = RESOURCE_ROOT_TIME, .id = timeStamp()}};
    answer.roomResources = root.resources;
    // Added to the answer only; the resources of the room itself stay without the token.
    answer.roomResources.push_back({.type = RESOURCE_TOKEN, .description = "ConfToken_ID_FOR_failOVER", .id = token});
    link.send(answer);
    // Follows the answer, so that the client knows his node id before he hears of further rooms.
    // The root room is left out because the answer has named it.
    for (const auto &[roomId, room] : rooms)
        if (&room != &root)
            announce(room, *member);
    return member;
}

void Conference::remove(Member &member)
{
    // The rooms come first, while the board still knows his ids.
    for (auto &[roomId, room] : rooms)
        room.leave(member);
    board.releaseAll(member);
    lastLeft = EngineClock::now();
    // The key is passed as a copy, because erasing may destroy the member in whom the original
    // lies.
    members.erase(std::uint32_t(member.nodeId));
}

void Conference::putOut(Member &member)
{
    // From now on a rejoin counts as a first visit, so a locked room keeps him out.
    member.guest->hasBeenIn = false;
    board.send(member.nodeId, CUcSvrLeaveConfRspn{.result = Ejected, .nodeId = member.nodeId});
    remove(member);
}

void Conference::close(std::uint32_t result)
{
    for (const auto &[nodeId, member] : members)
        board.send(nodeId, CUcSvrConfCloseNotify{.source = rootId, .result = result});
    // The map is emptied before the ids are released, and the members live on in the temporary
    // until the loop ends. The conference object itself must outlast this call, since a leave
    // request can bring it here from one of its own methods; it is only marked as closed.
    for (const auto &[nodeId, member] : std::exchange(members, {}))
        board.releaseAll(*member);
    isClosed = true;
}

Attendee Conference::describe(const Member &member) const
{
    const std::uint32_t user = inRoom(member.nodeId);
    return {member.guest->userId, member.nodeId, rooms.begin()->second.has(user) ? user : 0, member.data != nullptr,
            member.data && member.data->isUdp()};
}

void Conference::handle(Member &member, const AnyPdu &request)
{
    if (!request.Dispatch<CUcSvrLeaveConfRqst, CUcSvrCreateRoomRqst, CUcSvrDestoryRoomRqst,
                          CUcSvrRealtimeStampSyncCheck, CUcSvrRegisterRoomRqst, CUcSvrMcuJoinChannRqst,
                          CUcSvrMcuLeaveChannRqst>([&](const auto &unit) { on(member, unit); }))
        route(member, request);
}

void Conference::route(const Member &member, const AnyPdu &request)
{
    const std::uint32_t source = request.GetSource();
    // An id consists of the user's id in a room plus the number of a session, or plus 0 when he
    // speaks to the room. inRoom() takes that number off, so the room is found either way.
    const auto found = std::ranges::find_if(rooms, [&](const auto &entry) { return entry.second.has(inRoom(source)); });
    if (board.owner(source) != &member || found == rooms.end()) {
        UC_LOG(Warn, "Conference::route, not of a registered user: " << Describe(request.View()));
        return;
    }
    Room &room = found->second;
    if (source != inRoom(source)) {
        const Peer peer = room.peer(member, source);
        // The difference is the session's number: user id + 7 speaks in session 7. The cache is
        // asked first, and the session gets what is not about files.
        if (Session *session = room.session(source - inRoom(source));
            session && session->has(source) && !cache.handle(peer, request))
            session->handle(peer, request);
    } else if (!request.As<CUcSvrSessRegistRqst>()) {
        room.handle(request);
    } else if (Session *session = room.session(request.GetChannelId() - room.id)) {
        // He registers under his room id, so the session is taken from the channel: 0x10000107
        // less the room's 0x10000100 is 7.
        session->enter(source, reception.refusal(request.GetType()));
    } else {
        board.send(
            source,
            CUcSvrSessRegisterRspn{.sessionType = std::uint8_t(request.GetChannelId()), .result = UC_ERROR_NOT_FOUND});
    }
}

void Conference::on(Member &member, const CUcSvrLeaveConfRqst &request)
{
    // The wish to close counts only from the staff; from anybody else it is an ordinary leave.
    if (request.close && rootRoom().isStaff(member.nodeId))
        return close(UC_OK);
    board.send(member.nodeId, CUcSvrLeaveConfRspn{.reason = request.reason, .nodeId = member.nodeId});
    remove(member);
}

void Conference::announce(const Room &room, const Member &member) const
{
    board.send(member.nodeId,
               CUcCreateRoomNotify{.source = rootId, .rooms = {{room.id, room.id, room.creator, room.resources}}});
}

void Conference::on(Member &member, const CUcSvrCreateRoomRqst &request)
{
    const bool isAllowed = member.guest->role & ROLE_STAFF && rooms.size() < mostRooms;
    // A configured refusal is looked up only when he may open a room at all; otherwise the result
    // is NoRoom.
    if (const std::uint32_t refusal = isAllowed ? reception.refusal(request.type) : NoRoom)
        return board.send(member.nodeId, CUcSvrCreateRoomRspn{.source = rootId, .result = refusal});
    const Room &room = openRoom(member.nodeId, request.resources);
    board.send(member.nodeId, CUcSvrCreateRoomRspn{rootId, 0, UC_OK, room.creator, room.id, room.id, room.resources});
    // The creator has the answer already. He is not yet in the room and must register like the
    // others.
    for (const auto &[nodeId, other] : members)
        if (nodeId != member.nodeId)
            announce(room, *other);
}

// The root room stays. Any other is ended by its creator or the staff.
void Conference::on(Member &member, const CUcSvrDestoryRoomRqst &request)
{
    const auto room = rooms.find(request.roomId);
    if (room == rooms.end() || room == rooms.begin()
        || (room->second.creator != member.nodeId && !rootRoom().isStaff(member.nodeId)))
        return;
    // The room is gone before the notices go out, so they take its id from the request. The one
    // who ended it gets the same notice as his answer.
    rooms.erase(room);
    for (const auto &entry : members)
        board.send(entry.first,
                   CUcSvrDestoryRoomRspn{.source = rootId, .destroyer = member.nodeId, .roomId = request.roomId});
}

// A client follows each answer with its next check, so the answer waits. Its wait must not count as the way here.
void Conference::on(Member &member, const CUcSvrRealtimeStampSyncCheck &request)
{
    // The time spent waiting is added to the client's own tick. Asked at 20000 with tick 1000 and
    // answered at 25000, he gets back 6000, and only the time on the way remains in his
    // difference. Unsigned subtraction keeps this right when the counter wraps.
    member.timeAnswer.Schedule(5s, 1, [this, &member, tick = request.tick, asked = timeStamp()] {
        const std::uint32_t now = timeStamp();
        member.command->send(CUcSvrRealtimeStampSyncSet{now, tick + (now - asked)});
    });
}

void Conference::on(Member &member, const CUcSvrRegisterRoomRqst &request)
{
    const auto room = rooms.find(request.roomId);
    std::uint32_t refusal = room == rooms.end() ? Unknown : reception.refusal(request.type);
    // Clients know a room by the user's id in it, so a further room needs another.
    std::uint32_t base = member.nodeId;
    // Somebody who registers again in a further room keeps the id he has there. On a refusal the
    // base remains his node id, so the board does not give out a new one in vain.
    if (!refusal && room != rooms.begin())
        base = baseOf(room->second.userOf(member));
    if (base == 0)
        base = board.newBase(member);
    if (base == 0)
        refusal = NoRoom;
    if (refusal)
        return board.send(member.nodeId, CUcSvrRegisterRoomRspn{.roomId = request.roomId, .result = refusal});
    CUserInfo user = request.user;
    // Whatever the client wrote about his ids and his role is replaced by what the server knows;
    // the rest of his description stands.
    user.confUserId = inRoom(base);
    user.m_dwUserID = member.guest->userId;
    user.role = std::uint8_t(member.guest->role);
    room->second.enter(member.nodeId, user);
}

void Conference::on(Member &member, const CUcSvrMcuJoinChannRqst &request)
{
    std::uint32_t result = reception.refusal(request.type);
    const auto admits = [&](auto &entry) { return entry.second.mayListen(request.userId, request.channel); };
    // Listening comes last because it changes the board: first the id must be his, and no room may
    // object.
    if (result == UC_OK
        && (board.owner(request.userId) != &member || !std::ranges::all_of(rooms, admits)
            || !board.listen(request.userId, request.channel)))
        result = UC_ERROR_NOT_FOUND;
    member.command->send(CUcSvrMcuJoinChannRspn{request.channel, request.userId, result});
    if (result != UC_OK)
        return;
    // Sessions hear of the listener after he has his answer, so what they send him now comes
    // behind it. Several rooms can have a session of this number, hence the check that he is in
    // it.
    for (auto &[roomId, room] : rooms)
        if (Session *session = room.session(request.userId - inRoom(request.userId));
            session && session->has(request.userId))
            session->onListen(room.peer(member, request.userId), request.channel);
}

void Conference::on(Member &member, const CUcSvrMcuLeaveChannRqst &request)
{
    if (board.owner(request.userId) == &member)
        board.stopListening(request.userId, request.channelId);
    member.command->send(CUcSvrMcuLeaveChannRspn{rootId, request.channelId, UC_OK});
}

}
