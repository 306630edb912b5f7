// A joined conference with a room and a session hears any units, in any order. Each has its length in a byte before it.

#include "tests/classroom/fuzz/Engine.h"
#include "tests/support/Fuzz.h"

#include "classroom/conference/core/ArmConf.h"
#include "classroom/conference/meeting/RoomRelay.h"
#include "classroom/conference/meeting/SimpleSession.h"

namespace {

constexpr std::uint32_t node = 0x401000, own = 0x401015, inSession = own + 3;

std::string script(std::initializer_list<UnitView> units)
{
    std::string bytes;
    for (const UnitView unit : units)
        if (CDataPackage package; Encode(unit, package) == UC_OK)
            bytes += char(package.GetPackageLength()) + package.FlattenPackage();
    return bytes;
}

CUcRoomAppDataBase inside(UnitView unit)
{
    CUcRoomAppDataBase carrier{0, own};
    static_cast<void>(Encode(unit, carrier.data));
    return carrier;
}

const std::string joining = script({
    CUcSvrJoinConfRspn{.nodeId = node, .roomId = 1},
    CUcSvrBindDataChannRspn(),
    CUcSvrRegisterRoomRspn{.userId = own, .roomId = 1, .resources = {{0, noId, "GEN_ROOM_DEF_CHANN_A", 2}}},
    CUcRosterNotifyRoom{0, own, {{UT_ADD, {own, 7}}}},
    CUcSvrRoomCreateSessNotify{0, own, {{.sessionType = 3}}},
    CUcSvrSessRegisterRspn{.channelId = own, .userId = inSession, .sessionType = 3},
});

// Its server is the answering one, which never gets a tick: nothing reaches a network.
struct Member final : IGCCSink, RoomRelay, IMeetingSessionSink {
    Member()
    {
        conf->Init(this, {.albAddress = "127.0.0.1"}, {});
        conf->SetOpt(CONF_OPT_DIRECT_CONNECT, 1);
        conf->Join({}, {}, nullptr);
    }
    ~Member()
    {
        if (session)
            session->Detach(true);
        if (room)
            room->Detach();
    }

    void hear(std::string_view bytes)
    {
        while (!bytes.empty()) {
            CDataPackage package(bytes.substr(1, std::uint8_t(bytes[0])));
            bytes.remove_prefix(1 + package.GetPackageLength());
            conf->OnReceive(package, true);
        }
    }

    void OnJoinConfirm(const CUcSvrJoinConfRspn &answer) override
    {
        room = conf->GetRoom(answer.roomId);
        if (room && room->Init(this) == UC_OK)
            room->Register(REGISTER_VISIBLE, {});
    }
    void OnSessionIndication(const CSessionInfo &info, bool) override
    {
        if (session)
            session->Detach(false);
        if (const auto announced = room ? room->GetSession(info.sessionType) : nullptr) {
            session = new CSimpleSession(info.sessionType, announced, users);
            session->Register(*this, nullptr);
        }
    }
    void OnPingConfirm(int) override {}
    void OnLeaveConfirm(std::uint32_t) override {}
    void OnLeaveIndication(std::uint32_t, std::uint32_t) override {}
    void OnNetworkReport(bool, bool) override {}
    void OnRegisterConfirm(std::uint32_t, std::uint32_t, const std::vector<ResourceItem> &) override {}
    void OnUnregisterConfirm(std::uint32_t) override {}
    void OnRoomClose(std::uint32_t, std::uint32_t) override {}
    void OnRegisterConfirm(std::uint32_t, const MeetingResources &, IFileBlock *) override {}
    void OnUnRegister(std::uint32_t) override {}

    const CSmartPointer<CArmConf> conf = new CArmConf;
    CSmartPointer<CArmRoom> room;
    CSmartPointer<CSimpleSession> session;
};

void fuzzOne(std::string_view input)
{
    CThreadWrapper &thread = mainThread();
    {
        Member member;
        member.hear(joining);
        member.hear(input);
    }
    thread.HeartBeatOnce();
}

const FuzzTarget target(
    "conference", fuzzOne,
    {joining,
     script({CUcRoomSvrDestorySessRspn{0, own, 0, 3}, CUcSvrSessAppData{0, inSession},
             CUcSvrUnRegisterRoomRspn{0, own}}),
     script({CUcSvrDestoryRoomRspn{.roomId = 1}, CUcSvrRoomappData{0, 2}, CUcCreateRoomNotify{0, 0, {{1}}}}),
     script({CUcRosterNotifyRoom{0, own, {{UT_ADD, {0x402015, 8}}, {5, {own}}}}, CUcSvrLeaveConfRspn{.nodeId = node}}),
     script({inside(CUcRoomModuleCreateSequencenotify{{{}}}), inside(CUcRoomModuleSequencePublish{.items = {{own}}}),
             inside(CUcRoomModulecurrentremoverqst{0, SequenceItem{own}})}),
     script({CUcSvrSessUpdateResourceRspn{
                 0, inSession, {{UT_ADD, {0, inSession, "VIDEO_", 4}}, {UT_REMOVE, {.id = 2}}}},
             CUcSvrMcuLeaveChannRspn{0, 2}, CUcSvrSessUnRegisterRspn{0, inSession}}),
     script({CUcUserReconnectNotify{.instruction = 2}, CUcSvrRealtimeStampSyncSet(), CUcSvrConfCloseNotify()})});

} // namespace
