#pragma once

#include "classroom/conference/core/GCCSink.h"
#include "classroom/conference/room/ArmRoom.h"

/// The rooms of a conference, and the cache that they share.
class RoomTable
{
public:
    /// The sink is the conference's, which may change.
    RoomTable(std::shared_ptr<ConferenceState> conference, IGCCSink *const &sink);

    void EnterRoot(const CUcSvrJoinConfRspn &answer);
    int CreateRoom(const std::vector<ResourceItem> &resources);
    int DestroyRoom(std::uint32_t roomId);
    [[nodiscard]] CSmartPointer<CArmRoom> GetRoom(std::uint32_t roomId) const;
    void CloseAll(std::uint32_t reason);
    /// For good, and without a word to the rooms' sinks.
    void Shutdown();

    /// Whether the unit was about rooms as a whole.
    bool Dispatch(const CUcPduBase &pdu);

private:
    bool Add(std::uint32_t roomId, std::uint32_t roomSvrId);
    void Handle(const CUcSvrCreateRoomRspn &answer);
    void Handle(const CUcCreateRoomNotify &notice);
    void Handle(const CUcSvrDestoryRoomRspn &answer);
    void Handle(const CUcSvrRegisterRoomRspn &answer);

    const std::shared_ptr<ConferenceState> conference;
    IGCCSink *const &sink;
    const CSmartPointer<CArmCacheMgr> cache;
    std::map<std::uint32_t, CSmartPointer<CArmRoom>> rooms;
    std::uint32_t confRootId = 0, rootRoomId = 0;
    bool rootWasLocked = false;
};
