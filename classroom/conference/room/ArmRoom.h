#pragma once

#include "classroom/conference/room/ArmSession.h"
#include "classroom/conference/room/RoomModules.h"
#include "classroom/conference/services/HongbaoImp.h"
#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"

enum RegisterFlag : std::uint32_t {
    REGISTER_VISIBLE = 0x20001,
    REGISTER_INVISIBLE = 0x20002,
    REGISTER_VIDEO_CHANNEL = 0x10000, // a bit
};

enum RoomOption { ROOM_OPT_RESOURCE_VALUE = 257, ROOM_OPT_CACHE_FILE = 258, ROOM_OPT_CACHE_BLOCK = 259 };

/// One room of a conference as its member sees it: each operation is one request to the server, and the room keeps its
/// sessions. Most need the registration, and answer UC_ERROR_NOT_AVAILABLE without it.
class CArmRoom final : public CReferenceControlTimerDeleteT<>, public IChannelCallback
{
public:
    CArmRoom(std::uint32_t roomId, std::uint32_t roomSvrId, std::shared_ptr<ConferenceState> conference,
             CSmartPointer<CArmCacheMgr> cache);

    int Init(IUCRoomSink *sink);
    /// The sink hears no more.
    void Detach() { m_pSink = nullptr; }
    int Register(std::uint32_t flags, const CUserInfo &own);
    int Unregister(std::uint32_t reason);

    int UpdateRosterInfo(const CUserInfo &own);
    int SetUserRole(std::uint32_t role, std::uint32_t userId);
    int SetUserPrivilege(std::uint64_t privileges, std::uint32_t userId);
    int SetUserStatus(std::uint32_t status, std::uint32_t userId);
    int SetUserSort(std::uint64_t order, std::uint32_t userId);
    int EjectUser(std::uint32_t userId);
    int EjectUserEx(std::uint32_t userId, std::uint32_t reason);
    int ShutUp(std::uint32_t first, std::uint32_t second);
    int Lock(bool lock);
    int Publish(std::uint32_t first, std::uint32_t second);
    int Record(std::uint32_t type);

    int UpdateResource(const std::vector<ResourceUpdate> &updates);
    int SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner);
    int SetUserData(const std::string &key, const std::string &value);
    int SetUserDataValue(const std::string &key, std::uint64_t value);
    int SendData(std::uint32_t destination, std::uint32_t kind, const CDataPackage &data, bool toSelfToo);

    int CreateSession(std::uint16_t type, const std::vector<ResourceItem> &resources);
    int DestroySession(std::uint16_t type, std::uint32_t reason);
    /// Null when there is none of that type.
    [[nodiscard]] CSmartPointer<CArmSession> GetSession(std::uint16_t type);

    /// A global user id of 0 is made of the number.
    int InvitePhone(const std::string &number, std::uint64_t &globalUserId, const std::string &userName);
    int CancelPhone(const std::string &number);
    /// The one that the room has, or has taken over from its forerunner, else a new one.
    [[nodiscard]] CSmartPointer<IHongBao> CreateHongbao(const std::string &address, IHongBaoSink &sink);

    int SetOpt(int option, std::uint32_t value);
    int GetOpt(int option, std::uint32_t &value) const;
    /// The block that the two cache options name; null unless it is whole.
    [[nodiscard]] const CDataPackage *GetCachedBlock() const { return cache->GetCache(namedBlock); }

    int AttachDataObserver(IDataObserver &observer);
    int DetachDataObserver();
    int AttachHelperSink(IRoomHelperSink &sink) { return modules.AttachHelperSink(sink); }
    int CreateSequence(const std::vector<SequenceDefinition> &definitions)
    {
        return modules.CreateSequence(definitions);
    }
    /// Null until the server has announced the sequences.
    [[nodiscard]] CSmartPointer<CSequenceMgr> Attach2SequenceMgr(ISequenceMgrSink &sink)
    {
        return modules.Attach2SequenceMgr(sink);
    }

    /// For the conference.
    void HandleRegisterConfirm(const CUcSvrRegisterRoomRspn &answer);
    void HandleClose(std::uint32_t reason);
    void OnChannelData(const CUcPduBase &pdu) override;
    bool locked = false; // by this user, who locks it again after a fail-over

private:
    enum Status { ROOM_NONE, ROOM_INITED, ROOM_REGISTERING, ROOM_UNREGISTERED, ROOM_REGISTERED };

    void OnReleased() override;
    int SendRegistered(UnitView unit, std::uint32_t flags = KIND_COMMAND);
    void JoinChannels(const std::vector<ResourceItem> &resources);
    void End(Status status, std::uint32_t reason);
    void AddSession(const CSessionInfo &info);

    void Handle(const CUcSvrUnRegisterRoomRspn &answer);
    void Handle(const CUcSvrSetUserRoleRoomRspn &answer);
    void Handle(const CUcRosterNotifyRoom &roster);
    void Handle(const CUcSvrRoomCreateSessRspn &answer);
    void Handle(const CUcRoomSvrDestorySessRspn &answer);
    void Handle(const CUcSvrRoomCreateSessNotify &notice);
    void Handle(const CUcSvrSessRegisterRspn &answer);
    void Handle(const CUcSvrRoomShutUp_Notify &notice) { modules.OnShutUp(notice.source, notice.first); }
    void Handle(const CUcRoomAppDataBase &carrier) { modules.OnData(carrier.data, m_dwUserID, m_pSink); }

    const std::shared_ptr<ConferenceState> conference;
    const CSmartPointer<CArmCacheMgr> cache;
    const std::uint32_t m_dwRootRoomId, m_dwRoomSvrID;
    std::uint32_t m_dwUserID = 0;
    std::uint32_t m_dwChannelAll = noId;
    std::uint32_t registerFlags = 0;
    Status m_status = ROOM_NONE;
    IUCRoomSink *m_pSink = nullptr;

    std::map<std::uint16_t, CSmartPointer<CArmSession>> sessions;
    bool hasRoster = false;
    std::optional<CUcSvrRoomCreateSessNotify> earlySessions; // modules need to know the users first
    CTimerWrapper timer;

    std::uint32_t resourceValue = 0;
    BlockId namedBlock{noId, noId};
    IDataObserver *observer = nullptr;
    CSmartPointer<CHongbaoImp> m_hongbao;
    RoomModules modules;
};
