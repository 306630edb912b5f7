#include "classroom/room/routine/RoomImpl.h"

#include "classroom/room/routine/moduleTable.h"
#include "media/LostPath.h"

using namespace std::chrono_literals;

namespace {

// The conference's refusals that are final, and the numbers by which the application knows them.
const std::map<std::uint32_t, int> refusals{{3, 8}, {5, 4}, {6, 8}, {14, 3}, {15, 2}, {17, 5}, {19, 6}, {20, 7}};

bool isFailover(std::uint32_t reason) { return reason == 7 || reason == 8 || reason == 13; }

LeaveReason leaveReason(std::uint32_t reason)
{
    return reason == 10 || reason == 11 ? LEAVE_EJECTED : reason == 18 ? LEAVE_TIME_UP : LEAVE_CLOSED;
}

MeetingParams meetingParams(const Config &config, bool tryUdp)
{
    return {.confId = config.m_strConfID,
            .confName = config.m_strConfName,
            .password = config.m_strConfPassword,
            .serviceType = std::uint32_t(config.m_nServiceType),
            .siteId = config.m_llOwnerSiteID,
            .userId = config.m_llGlobalUserID,
            .userRole = std::uint32_t(config.m_nUserRole),
            .mainIdc = config.m_strIDCTop,
            .albAddress = config.m_strALBAddress,
            .albAddress2 = config.m_strALBAddress2,
            .idcs = config.m_idcList,
            .tryUdp = tryUdp};
}

} // namespace

RoomImpl::~RoomImpl()
{
    UC_LOG(Info, "RoomImpl::~RoomImpl(): m_pIMeeting=" << m_pIMeeting.get() << " this=" << this);
    sinks.Silence();
    DestroyModules();
    services.Reset();
    m_pIMeeting.reset();
}

// Joining

bool RoomImpl::JoinRoom()
{
    UC_LOG(Info, "RoomImpl::JoinRoom() this=" << this);
    if (stage == Stage::Joining || stage == Stage::Inside)
        return false;
    Reset();
    ++visits;
    users.own = {.userId = UserId(config.m_myInfo.m_dwUserID)};
    if (!AskToJoin())
        return false;
    stage = Stage::Joining;
    return true;
}

bool RoomImpl::AskToJoin()
{
    if (!std::exchange(isInitialised, true)) {
        const bool tryUdp = sinks.SettingQueryNumber("transport.try.udp").value_or(1);
        m_pIMeeting->Init(meetingParams(config, tryUdp), {}, config.m_myInfo, *this);
    }
    const int result = m_pIMeeting->Join(config.m_myInfo.role, config.m_bInvisibleUser);
    if (result != UC_OK)
        UC_LOG(Warn, "RoomImpl::JoinRoom: m_pIMeeting->Join, error=" << result << " this=" << this);
    return result == UC_OK;
}

void RoomImpl::RejoinSoon(std::chrono::seconds pause)
{
    stage = Stage::Joining;
    reJoinTimer.Schedule(spread(pause), 1, [this] { Rejoin(); });
}

// The old meeting can tell whether the server has lost its state; a new one is for when it will not try again.
void RoomImpl::Rejoin()
{
    UC_LOG(Info, "RtRoutineImpl::OnTimer: reJoinTimer this=" << this);
    if (AskToJoin())
        return;
    RenewMeeting();
    if (!AskToJoin())
        RejoinSoon();
}

void RoomImpl::RenewMeeting()
{
    if (std::exchange(isInitialised, false))
        m_pIMeeting.reset(CreateMeeting());
}

void RoomImpl::OnJoinConfirm(std::uint32_t result, const MeetingResources &records)
{
    m_bServerFailover = result & CONF_RESULT_FAILOVER;
    result &= ~CONF_RESULT_FAILOVER;
    UC_LOG(Info,
           "RoomImpl::OnJoinConfirm: nResult=" << result << ", dwResourceNum=" << records.size()
                                               << ", m_bServerFailover=" << m_bServerFailover);
    if (IsSuccess(result))
        return Enter(records);
    if (const auto refusal = refusals.find(result); refusal != refusals.end()) {
        Reset();
        privileges.Load(config.m_strGlobalPrivilegeXml);
        return sinks.Tell(&IRoomEvent::OnRoomJoinConfirm, refusal->second, users.own.userId, m_bServerFailover);
    }
    joined = false;
    RejoinSoon();
    sinks.Tell(&IRoomEvent::OnRoomReconnecting);
}

void RoomImpl::Enter(const MeetingResources &records)
{
    stage = Stage::Inside;
    joined = true;
    for (const MeetingResource &record : records)
        resources.Add(record);
    roster.OnJoin();
    m_dwMyStatus = config.m_myInfo.status;
    if (m_bServerFailover)
        rollcall.OnEndTime(std::nullopt);
    services.OnJoin();
    bandwidthTimer.Schedule(3s, 0, [this] { ReportBandwidth(); });
    joinFinishTimer.Schedule(2s, 1, [this] {
        broadcast.JoinRoomFinished();
        roster.JoinRoomFinished();
    });
    sinks.Tell(&IRoomEvent::OnRoomJoinConfirm, 0, users.own.userId, m_bServerFailover);
    if (stage == Stage::Inside)
        switches.OnJoin();
}

void RoomImpl::OnSessionIndication(std::uint32_t type, CSmartPointer<IMeetingSession> session, bool)
{
    UC_LOG(Info, "RoomImpl::OnSessionIndication: inSessType=" << type << " this=" << this);
    if (ModuleBase *const module = config.IsEnabled(SessionType(type)) ? ModuleOf(SessionType(type), *this) : nullptr) {
        module->Init(std::move(session));
        module->SetFeature();
    }
}

// Leaving

bool RoomImpl::LeaveRoom(bool close)
{
    UC_LOG(Info, "RoomImpl::LeaveRoom: bClosed=" << close << " this=" << this);
    if (stage == Stage::Joining)
        Reset();
    if (stage != Stage::Inside)
        return true;
    if (m_pIMeeting->Leave(close) != UC_OK)
        return false;
    stage = Stage::Leaving;
    joinFinishTimer.Cancel();
    return true;
}

void RoomImpl::OnLeaveConfirm(std::uint32_t result)
{
    UC_LOG(Info, "RoomImpl::OnLeaveConfirm: nResult=" << result << " this=" << this);
    EndLesson(LEAVE_OWN);
}

void RoomImpl::OnLeaveIndication(std::uint32_t reason)
{
    UC_LOG(Info, "RoomImpl::OnLeaveIndication: nReason=" << reason << " this=" << this);
    if (!isFailover(reason) || stage == Stage::Leaving || m_bEjected)
        return EndLesson(leaveReason(reason));
    UC_LOG(Warn, "RtRoutineImpl::OnRoomReconnectiong this=" << this);
    broadcast.OnFailover();
    RejoinSoon(1s);
    Exit();
    if (stage == Stage::Joining)
        sinks.Tell(&IRoomEvent::OnRoomReconnecting);
}

void RoomImpl::OnEjected(std::uint64_t user, std::uint64_t by, LeaveReason reason)
{
    UC_LOG(Info, "RoomImpl::OnEjectUser: llUser=" << user << ", llOperatorIDID=" << by << " this=" << this);
    if (UserId(user) != users.own.userId || stage != Stage::Inside || !MayOrder(by))
        return;
    m_bEjected = true;
    LeaveRoom(false);
    sinks.Tell(&IRoomEvent::OnRoomLeaveIndication, reason);
}

// The roster stays as it was, for whoever hears of the end.
void RoomImpl::EndLesson(LeaveReason reason)
{
    const bool isNews = !m_bEjected;
    ExitForGood();
    if (isNews)
        sinks.Tell(&IRoomEvent::OnRoomLeaveIndication, reason);
}

void RoomImpl::ExitForGood()
{
    stage = Stage::Outside;
    m_bEjected = false;
    m_dwMyStatus = 0;
    reJoinTimer.Cancel();
    rollcall.Reset();
    broadcast.Reset();
    Exit();
}

void RoomImpl::Exit()
{
    joined = false;
    joinFinishTimer.Cancel();
    bandwidthTimer.Cancel();
    resources.Clear();
    ForEachModule([](ModuleBase &module) {
        if (module.HasSession())
            module.OnUnRegister(CONF_RESULT_LOST);
    });
}

void RoomImpl::Abandon()
{
    stage = Stage::Outside;
    joined = false;
    reJoinTimer.Cancel();
    services.Reset();
    RenewMeeting();
}

void RoomImpl::Reset()
{
    Abandon();
    roster.Reset();
    ExitForGood();
}

// While in the room

// Anybody may take the token.
bool RoomImpl::MayChange(Id user, const MeetingResourceUpdate &update)
{
    const std::uint16_t number = update.resource.type;
    return MayOrder(user) || number == RoomMessages::tokenResource
        || (!RoomSwitches::IsForStaff(number) && RoomBase::MayChange(UserId(user), resources, update));
}

void RoomImpl::OnSetUserData(const std::string &key, std::uint64_t value)
{
    UC_LOG(Info, "RoomImpl::OnSetUserData: strKey=" << key << ", llValue=" << value << " this=" << this);
    if (key == Broadcast::beginTimeKey)
        broadcast.OnBeginTime(std::uint32_t(value));
    else if (key == Rollcall::endTimeKey)
        rollcall.OnEndTime(std::uint32_t(value));
    else
        sinks.Tell(&IRoomEvent::OnRoomData, key, std::int64_t(value));
}

void RoomImpl::ReportBandwidth()
{
    std::uint32_t sent = 0, received = 0;
    m_pIMeeting->GetOpt(CONF_OPT_SEND_BW, sent);
    m_pIMeeting->GetOpt(CONF_OPT_RECV_BW, received);
    sinks.Tell(&IRoomEvent::OnMeetingOptionReport, sent, received);
}
