/*
 * Maps room ids to rooms and keeps that map in step with the server. CreateRoom and DestroyRoom
 * only send a request; the map changes when the answer comes in through Dispatch and reaches a
 * Handle overload. The root room enters by EnterRoot on each join, and its lock is carried over
 * from CloseAll to the next join. The sink is tested before each call because it is a reference to
 * a pointer that may change.
 */
#include "classroom/conference/core/RoomTable.h"

RoomTable::RoomTable(std::shared_ptr<ConferenceState> shared, IGCCSink *const &sink)
    : conference(std::move(shared)), sink(sink), cache(new CArmCacheMgr(conference))
{
}

bool RoomTable::Add(std::uint32_t roomId, std::uint32_t roomSvrId)
{
    if (rooms.contains(roomId))
        return false;
    rooms[roomId] = new CArmRoom(roomId, roomSvrId, conference, cache);
    return true;
}

void RoomTable::EnterRoot(const CUcSvrJoinConfRspn &answer)
{
    confRootId = answer.confRootId;
    rootRoomId = answer.roomId;
    // Add refuses an id it knows, so a root room left from before has to go first to be built anew
    // with the new server id.
    if (const auto earlier = rooms.extract(rootRoomId))
        rootWasLocked = earlier.mapped()->locked;
    Add(rootRoomId, answer.roomSvrId);
    // The exchange uses the remembered lock up, so that it applies to one join only.
    rooms[rootRoomId]->locked = std::exchange(rootWasLocked, false);
}

int RoomTable::CreateRoom(const std::vector<ResourceItem> &resources)
{
    UC_CHECK(conference->m_status == CONF_OPEN, UC_ERROR_NOT_AVAILABLE);
    return conference->SendDirect(
        CUcSvrCreateRoomRqst{conference->m_nodeID, confRootId, conference->m_nodeID, resources});
}

int RoomTable::DestroyRoom(std::uint32_t roomId)
{
    // The room stays in the table until the server's answer arrives.
    if (!rooms.contains(roomId))
        return UC_ERROR_NOT_FOUND;
    return conference->SendDirect(
        CUcSvrDestoryRoomRqst{conference->m_nodeID, confRootId, conference->m_nodeID, roomId});
}

CSmartPointer<CArmRoom> RoomTable::GetRoom(std::uint32_t roomId) const
{
    const auto found = rooms.find(roomId);
    return found != rooms.end() ? found->second : nullptr;
}

void RoomTable::CloseAll(std::uint32_t reason)
{
    conference->channels.Clear();
    // This must come before the map is emptied, or the lock would be lost for EnterRoot.
    if (const auto root = GetRoom(rootRoomId))
        rootWasLocked = root->locked;
    // The map is already empty when the first HandleClose runs, so a callback that looks into the
    // table or adds to it cannot disturb this loop.
    for (const auto &[id, room] : std::exchange(rooms, {}))
        room->HandleClose(reason);
}

void RoomTable::Shutdown()
{
    conference->channels.Clear();
    conference->channels.StopHolding();
    cache->Shutdown();
    std::exchange(rooms, {}).clear();
}

bool RoomTable::Dispatch(const CUcPduBase &pdu)
{
    return pdu.Dispatch<CUcSvrCreateRoomRspn, CUcCreateRoomNotify, CUcSvrDestoryRoomRspn, CUcSvrRegisterRoomRspn>(
        [this](const auto &unit) { Handle(unit); });
}

void RoomTable::Handle(const CUcSvrCreateRoomRspn &answer)
{
    if (answer.result == UC_OK)
        Add(answer.roomId, answer.roomSvrId);
    else
        UC_LOG(Warn, "CConf::HandleRoomCreatConfirm, can't create the room this=" << this);
    if (sink)
        sink->OnRoomCreateConfirm(answer.result, {answer.roomId, answer.roomSvrId, answer.creator, answer.resources});
}

void RoomTable::Handle(const CUcCreateRoomNotify &notice)
{
    // The connection is tested again for each room, as the sink may have ended it during the last
    // one. A room already in the table, such as one from this client's own request, is not
    // announced again.
    for (const CRoomInfo &room : notice.rooms)
        if (conference->m_net && Add(room.roomId, room.roomSvrId) && sink)
            sink->OnRoomCreateIndication(room);
}

void RoomTable::Handle(const CUcSvrDestoryRoomRspn &answer)
{
    // The extracted node keeps the room alive through the calls below, while lookups no longer
    // find it. A second answer for the same id ends here.
    const auto gone = rooms.extract(answer.roomId);
    if (!gone)
        return;
    gone.mapped()->HandleClose(answer.result);
    if (sink && answer.destroyer == conference->m_nodeID)
        sink->OnRoomDestroyConfirm(answer.roomId, answer.result, answer.destroyer);
    else if (sink)
        sink->OnRoomDestroyIndication(answer.roomId, answer.result, answer.destroyer);
}

void RoomTable::Handle(const CUcSvrRegisterRoomRspn &answer)
{
    if (const auto room = GetRoom(answer.roomId))
        room->HandleRegisterConfirm(answer);
    else
        UC_LOG(Warn, "CConf::HandleRoomRegister, can't find the room, id=" << answer.roomId << " this=" << this);
}
