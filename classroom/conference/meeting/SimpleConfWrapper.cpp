/*
 * Drives a conference from Init to its end and offers the room's operations to the application. A
 * join runs through Ping, OnPingConfirm, OnJoinConfirm and OnRegisterConfirm, and only the last of
 * these reports success to the sink. One timer serves both the retry of the ping and the limit on
 * registering, so whoever moves the join on or ends it cancels it. Every end goes through Reset
 * before the sink is told, as the sink may join again or destroy the meeting at once.
 */
#include "classroom/conference/meeting/SimpleConfWrapper.h"

#include "classroom/base/RelativeTimeStamp.h"
#include "classroom/conference/services/UploadService.h"

#include <ctime>

using namespace std::chrono_literals;

namespace {

ConfParam makeParam(const MeetingParams &params)
{
    return {.m_strConfID = params.confId,
            .name = params.confName,
            .password = params.password,
            .mainIdc = params.mainIdc,
            .serviceType = params.serviceType,
            .siteId = params.siteId,
            .userId = params.userId,
            .albAddress = params.albAddress,
            .albAddress2 = params.albAddress2,
            .startTime = std::uint32_t(std::time(nullptr)),
            .userRole = params.userRole,
            .tryUdp = params.tryUdp};
}

// What the load balancer answers when asking again would not help.
bool isFinal(int result) { return result == 3 || result == 4 || result == 5 || result == 15; }

} // namespace

// Null when the calling thread is not one that CThreadManager knows.
IMeeting *CreateMeeting(bool pingFirst)
{
    UC_CHECK(CThreadManager::GetCurrentThread(), nullptr);
    IMeeting *const meeting = new CSimpleConfWrapper(pingFirst);
    UC_LOG(Info, "CreateMeeting, pMeeting=" << meeting);
    return meeting;
}

// The cast is unchecked, so the pointer must come from CreateMeeting. Null is only logged.
void DestroyMeeting(IMeeting *meeting)
{
    UC_LOG(Info, "DestroyMeeting pMeetingInstance=" << meeting);
    if (meeting)
        static_cast<CSimpleConfWrapper *>(meeting)->Destroy();
    UC_LOG(Info, "DestroyMeeting end");
}

int HeartBeat()
{
    const auto main = CThreadManager::Instance().GetMainThread();
    return main ? main->HeartBeatOnce() : int(UC_ERROR_NO_TARGET);
}

CSimpleConfWrapper::CSimpleConfWrapper(bool pingFirst) : pingFirst(pingFirst) {}

void CSimpleConfWrapper::Destroy()
{
    // If the message cannot be posted, the work is done on the calling thread after all.
    if (!thread->IsCurrent() && thread->GetMsgQueue().Post([this] { Destroy(); }) == UC_OK)
        return;
    // Cleared first, so that nothing told during the teardown reaches the sink.
    m_pSink = nullptr;
    Reset();
    m_conf.reset();
    // The new shared_ptr takes ownership of this object, so Destroy may get here only once.
    // Disposal is left to the thread, as we may be inside a call from this very meeting. The copy
    // of `thread` keeps the thread object alive should our member go during the call.
    std::shared_ptr(thread)->Dispose(std::shared_ptr<const CSimpleConfWrapper>(this));
}

// Joining and leaving

int CSimpleConfWrapper::Init(const MeetingParams &params, const MeetingResources &given, const CUserInfo &user,
                             IMeetingSink &sink)
{
    // The conference object also marks that Init has run, and it stays until Destroy: there is one
    // Init for each meeting, whatever its result.
    UC_CHECK(!m_conf, UC_ERROR_ALREADY_INITIALIZED);
    std::vector<IDCEntry> idcs;
    for (const MeetingIDC &idc : params.idcs)
        idcs.push_back({idc.url, idc.id, std::uint16_t(idc.type)});
    const ConfParam param = makeParam(params);
    // Kept for CreateUploadService.
    identity = param.GetIdentity();
    own = user;
    for (const MeetingResource &resource : given)
        resources.push_back(users->ToRoom(resource));
    m_pSink = &sink;
    m_conf = new CArmConf;
    return m_conf->Init(this, param, idcs);
}

int CSimpleConfWrapper::Join(std::uint32_t role, bool isInvisible)
{
    UC_CHECK(m_conf, UC_ERROR_QUEUE_STOPPED);
    // Refused once the conference is past CONF_GETSVR, that is, while a join is further along or
    // we are in.
    UC_CHECK(m_conf->GetStatus() <= CONF_GETSVR, UC_ERROR_NOT_AVAILABLE);
    // A retry may still be waiting; it would start a second join beside this one.
    timer.Cancel();
    own.role = std::uint8_t(role);
    invisible = isInvisible;
    // Room ids hold for one stay only.
    users->Clear();
    // With the ping, Join merely starts the search for a server, and OnPingConfirm does the real
    // joining. The mask keeps the two lowest bits of the role: 5 becomes 1, 4 becomes 0.
    if (pingFirst)
        return m_conf->Ping(role & 3); // an organizer or a presenter
    m_conf->SetOpt(CONF_OPT_DIRECT_CONNECT, 1);
    return m_conf->Join({}, {}, &own);
}

void CSimpleConfWrapper::OnPingConfirm(int result)
{
    // Three outcomes: a final answer fails the join, another error asks again in 3 seconds, and
    // UC_OK goes on to join.
    if (isFinal(result))
        return FailJoin(result);
    if (result != UC_OK) {
        // The retry repeats the role and visibility of the last Join. Nobody is there to take its
        // return value, so a refusal has to go to FailJoin.
        timer.Schedule(3s, 1, [this] {
            if (const int refusal = Join(own.role, invisible))
                FailJoin(refusal);
        });
        return;
    }
    // The first resource holds the codec. The server's choice fills it only while it is 0, so a
    // codec set earlier wins, and the one taken here is kept for a rejoin.
    std::uint32_t &codec = resources.front().id;
    if (codec == 0)
        codec = m_conf->GetServer().GetConfiguration().GetConfCodec();
    UC_LOG(Info, "CSimpleConfWrapper::OnPingConfirm,CODEC TYPE =" << codec << " this=" << this);
    if (const int refusal = m_conf->Join(resources, {}, &own))
        FailJoin(refusal);
}

void CSimpleConfWrapper::OnJoinConfirm(const CUcSvrJoinConfRspn &answer)
{
    // Being accepted in the conference is only half the way: the room must be registered too
    // before the sink hears of success.
    if (!IsSuccess(answer.result))
        return FailJoin(int(answer.result));
    // UpdateRosterInfo preserves this id, and SendDataToGroup sends to the two that follow.
    own.confUserId = answer.nodeId;
    confChannelId = answer.confChannelId;
    confRootId = answer.confRootId;
    const CSmartPointer<CArmRoom> room = m_conf->GetRoom(answer.roomId);
    UC_CHECK(room, );
    // A room left from before is detached before the new one takes its place.
    DropRoom();
    m_room = room;
    room->Init(this);
    if (const int refusal = room->Register(invisible ? REGISTER_INVISIBLE : REGISTER_VISIBLE, own))
        return FailJoin(refusal);
    // If the room does not confirm within 30 seconds, the command connection is treated as lost.
    // OnRegisterConfirm cancels this.
    timer.Schedule(30s, 1, [this] { m_conf->OnTransportOver(UC_ERROR_FAILURE, true); });
    Tell(&IMeetingSink::OnBroadConfig, GetBroadConfig(), false);
}

void CSimpleConfWrapper::OnRegisterConfirm(std::uint32_t result, std::uint32_t userId,
                                           const std::vector<ResourceItem> &ofRoom)
{
    // Otherwise the 30 second limit would end a conference that has been joined.
    timer.Cancel();
    users->ownRoomId = userId;
    UC_LOG(Info,
           "CSimpleConfWrapper::OnRegisterConfirm,nResult=" << result << ",dwUserID=" << userId << " this=" << this);
    // The result is passed on as it is, a failure too.
    Tell(&IMeetingSink::OnJoinConfirm, result, users->ToMeeting(ofRoom));
}

void CSimpleConfWrapper::OnSessionIndication(const CSessionInfo &info, bool last)
{
    const std::uint16_t inSessType = info.sessionType;
    // The type is an index into `sessions`, so 20 is the highest that passes.
    UC_CHECK(m_room && inSessType < ST_MAX_SESS_TYPE, );
    const CSmartPointer<CArmSession> session = m_room->GetSession(inSessType);
    UC_CHECK(session, );
    // A session of the same type is replaced; whoever still holds the old one keeps a detached
    // object.
    if (const auto earlier = std::move(sessions[inSessType]))
        earlier->Detach(false);
    sessions[inSessType] = new CSimpleSession(inSessType, session, users);
    Tell(&IMeetingSink::OnSessionIndication, inSessType, sessions[inSessType], last);
}

int CSimpleConfWrapper::Leave(bool close)
{
    UC_CHECK(m_conf, UC_ERROR_QUEUE_STOPPED);
    // Without this a waiting retry would join again after the leave.
    timer.Cancel();
    return m_conf->Leave(0, close);
}

// Without its room a conference is good for nothing.
void CSimpleConfWrapper::OnRoomClose(std::uint32_t reason, std::uint32_t)
{
    DropRoom();
    if (m_conf->GetStatus() <= CONF_GETSVR || m_conf->GetStatus() == CONF_LEAVING)
        return; // the conference tells of its own end
    // We leave by ourselves here, so the reason is remembered: OnLeaveConfirm then reports an
    // indication with it instead of confirming a leave that the application never asked for.
    roomEnd = reason;
    m_conf->Leave(0, false);
}

void CSimpleConfWrapper::OnLeaveConfirm(std::uint32_t result)
{
    // The exchange empties the reason, so that a later leave is confirmed as usual.
    if (const auto reason = std::exchange(roomEnd, std::nullopt))
        return OnLeaveIndication(*reason, 0);
    Reset();
    Tell(&IMeetingSink::OnLeaveConfirm, result);
}

void CSimpleConfWrapper::OnLeaveIndication(std::uint32_t reason, std::uint32_t)
{
    // The conference object survives, and Join can use it again.
    Reset();
    Tell(&IMeetingSink::OnLeaveIndication, reason);
}

void CSimpleConfWrapper::DropRoom()
{
    // The member is emptied before Detach, so that a call coming back during it finds no room.
    if (const auto last = std::exchange(m_room, nullptr))
        last->Detach();
}

void CSimpleConfWrapper::Reset()
{
    timer.Cancel();
    // Sessions go before their room, and the array is emptied first, for the same reason as in
    // DropRoom.
    for (const auto &session : std::exchange(sessions, {}))
        if (session)
            session->Detach(true);
    DropRoom();
    users->Clear();
}

// The room

int CSimpleConfWrapper::UpdateRosterInfo(const CUserInfo &user)
{
    UC_CHECK(m_room, UC_ERROR_QUEUE_STOPPED);
    // The id was given by the server and must outlast whatever the caller filled in.
    const std::uint32_t id = own.confUserId;
    own = user;
    own.confUserId = id;
    return m_room->UpdateRosterInfo(own);
}

int CSimpleConfWrapper::EjectUser(std::uint64_t user)
{
    const std::uint32_t userId = users->ToRoom(user);
    // Without a room InRoom is left to answer, so UC_ERROR_FAILURE means that we are in the room
    // but do not know the user.
    if (!m_room || userId != 0)
        return InRoom(&CArmRoom::EjectUser, userId);
    UC_LOG(Error, "CSimpleConfWrapper::EjectUser can not find llGlobalUserID=" << user << " this=" << this);
    return UC_ERROR_FAILURE;
}

int CSimpleConfWrapper::EjectUserEx(std::uint64_t user, std::uint32_t reason)
{
    const std::uint32_t userId = users->ToRoom(user);
    return m_room && userId == 0 ? int(UC_ERROR_FAILURE) : InRoom(&CArmRoom::EjectUserEx, userId, reason);
}

int CSimpleConfWrapper::UpdateResource(const MeetingResourceUpdates &updates)
{
    // In the room an empty list succeeds without anything being sent.
    return m_room && updates.empty() ? UC_OK : InRoom(&CArmRoom::UpdateResource, users->ToRoom(updates));
}

int CSimpleConfWrapper::SendDataToUser(std::uint64_t user, std::uint32_t flags, std::string_view data)
{
    const std::uint32_t userId = users->ToRoom(user);
    // A user's room id is a destination like any other, so SendData does the rest.
    return m_room && userId == 0 ? int(UC_ERROR_NOT_FOUND) : SendData(userId, flags, data, false);
}

int CSimpleConfWrapper::SendData(std::uint32_t destination, std::uint32_t flags, std::string_view data, bool toSelfToo)
{
    return InRoom(&CArmRoom::SendData, destination, flags, CDataPackage::Wrap(data), toSelfToo);
}

int CSimpleConfWrapper::SendDataToGroup(bool toRoot, std::uint32_t flags, std::string_view data, bool toSelfToo)
{
    // Both ids come from the answer to the join.
    return SendData(toRoot ? confRootId : confChannelId, flags, data, toSelfToo);
}

CSmartPointer<IHongBao> CSimpleConfWrapper::CreateHongbao(const std::string &address, IHongBaoSink &sink)
{
    // The address goes into the log only in masked form.
    UC_LOG(Info, "CSimpleConfWrapper::CreateHongbao strHongBaoServiceAddress=" << MaskUrl(address) << " this=" << this);
    UC_CHECK(m_room, nullptr);
    return m_room->CreateHongbao(address, sink);
}

// The conference

std::unique_ptr<IUploadService> CSimpleConfWrapper::CreateUploadService(const std::string &url,
                                                                        IUploadServiceSink &sink)
{
    // Needs only the identity from Init, so it works outside the room as well.
    return std::make_unique<CUploadService>(sink, identity, url);
}

void CSimpleConfWrapper::OnNetworkReport(bool poor, bool blocked)
{
    Tell(&IMeetingSink::OnNetworkReport, poor ? NETWORK_POOR : NETWORK_GOOD, blocked);
}

std::uint32_t CSimpleConfWrapper::GetCurrentTimeStamp() const { return CRelativeTimeStamp::GetRelativeTimestamp(); }

std::string CSimpleConfWrapper::GetBroadConfig() const
{
    // Empty before Init.
    return m_conf ? m_conf->GetServer().GetConfiguration().GetText() : "";
}

int CSimpleConfWrapper::SetISPNet(const std::string &idcId)
{
    UC_LOG(Info, "CSimpleConfWrapper::SetISPNet,strIDCID-" << idcId << " this=" << this);
    return m_conf ? m_conf->SetISPNet(0, idcId) : int(UC_ERROR_NOT_AVAILABLE);
}

std::uint32_t CSimpleConfWrapper::GetCurrentIDC(std::string &idcId) const
{
    // Before Init the answer is 0 and `idcId` is left as it was.
    if (!m_conf)
        return 0;
    idcId = m_conf->GetServer().GetCurrentIDC();
    return m_conf->GetServer().GetCurrentIDCId();
}

int CSimpleConfWrapper::GetOpt(int option, std::uint32_t &value)
{
    if (m_conf)
        m_conf->GetOpt(option, value);
    return UC_OK;
}

int CSimpleConfWrapper::SetOpt(int option, std::uint32_t value)
{
    // The codec is kept here and not in the conference; it goes out with the resources at the next
    // join after a ping. Setting it to 0 lets OnPingConfirm take the server's choice again.
    if (option != CONF_OPT_CODEC)
        return m_conf ? m_conf->SetOpt(option, value) : int(UC_OK);
    resources.front().id = value;
    return UC_OK;
}
