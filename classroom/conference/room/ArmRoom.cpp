/*
 * Turns calls on a room into units sent through the shared conference state, and the units that
 * come back into calls on the sink, the sessions and the modules. Init must come first, then
 * Register; HandleRegisterConfirm learns the user id, joins the channels and asks for the roster.
 * From then on OnChannelData hands each unit to its handler. The status decides which requests may
 * go out, and unregistering, closing and release all end in End, which tells the observer and the
 * sessions.
 */
#include "classroom/conference/room/ArmRoom.h"

#include "classroom/conference/room/PhoneNumber.h"
#include "classroom/conference/room/RoomNotices.h"

using namespace std::chrono_literals;

namespace {

constexpr std::uint16_t roomAsSession = 18;
constexpr std::uint16_t valueResource = 1;

} // namespace

// The parameter is moved into the member, so the later initialisers must read the member. It is
// declared first and therefore set by then.
CArmRoom::CArmRoom(std::uint32_t roomId, std::uint32_t roomSvrId, std::shared_ptr<ConferenceState> shared,
                   CSmartPointer<CArmCacheMgr> cache)
    : conference(std::move(shared)), cache(std::move(cache)), m_dwRootRoomId(roomId), m_dwRoomSvrID(roomSvrId),
      m_hongbao(CHongbaoImp::GetCurrent(conference->m_param.GetIdentity())), modules([this](const CDataPackage &data) {
          // The user id is read at the time of sending, since it is still 0 here and comes only
          // with the registration.
          return conference->Send(CUcRoomAppDataBase{m_dwUserID, m_dwRoomSvrID, data});
      })
{
    UC_LOG(Info, "CRoom::CRoom, roomid=" << roomId << ",m_dwRoomSvrID=" << roomSvrId << " this=" << this);
}

void CArmRoom::OnReleased()
{
    UC_LOG(Info, "CRoom::~CRoom this=" << this);
    // Cleared before the rest, so that nothing set off by the teardown reaches the sink through
    // this room.
    m_pSink = nullptr;
    conference->channels.Forget(*this);
    modules.Detach();
    m_hongbao.reset();
    End(ROOM_NONE, UC_OK);
}

// Membership

int CArmRoom::Init(IUCRoomSink *pSink)
{
    // Only a fresh room takes a sink, so a second Init is refused.
    UC_CHECK(m_status == ROOM_NONE, UC_ERROR_NOT_AVAILABLE);
    UC_CHECK(pSink, UC_ERROR_INVALID_ARGUMENT);
    m_pSink = pSink;
    m_status = ROOM_INITED;
    return UC_OK;
}

// A refused registration and HandleClose both lead back to ROOM_INITED, from where this may be
// called again. After Unregister it is refused unless HandleClose has set the room back.
int CArmRoom::Register(std::uint32_t flags, const CUserInfo &own)
{
    UC_CHECK(m_status == ROOM_INITED, UC_ERROR_NOT_AVAILABLE);
    // What an earlier registration left must go: an old channel id would let UpdateRosterInfo send
    // to it, and an old roster flag would let session notices through before the new roster.
    m_dwChannelAll = noId;
    registerFlags = flags;
    hasRoster = false;
    earlySessions.reset();
    conference->m_param.userRole = own.role;
    const int result =
        conference->Send(CUcSvrRegisterRoomRqst{conference->m_nodeID, m_dwRoomSvrID, m_dwRootRoomId, flags, own});
    // If sending fails the status stays as it was, and Register can be repeated.
    if (result == UC_OK)
        m_status = ROOM_REGISTERING;
    return result;
}

void CArmRoom::HandleRegisterConfirm(const CUcSvrRegisterRoomRspn &answer)
{
    m_status = IsSuccess(answer.result) ? ROOM_REGISTERED : ROOM_INITED;
    if (m_status == ROOM_REGISTERED) {
        // Must be set before the channels are joined and the roster is asked for, as both use it.
        m_dwUserID = answer.userId;
        UC_LOG(Info,
               "CRoom::HandleRegisterConfirm, m_dwUserID=" << m_dwUserID << ", resource num=" << answer.resources.size()
                                                           << " this=" << this);
        JoinChannels(answer.resources);
        conference->Send(CUcSvrRoomRosterApplyRq{m_dwUserID, m_dwRoomSvrID});
    }
    if (m_pSink)
        m_pSink->OnRegisterConfirm(conference->WithFailover(answer.result), answer.userId, answer.resources);
    // If the registration was refused, or the sink has unregistered in the call above, Lock sends
    // nothing because the status no longer allows it.
    if (conference->m_bFailover && locked)
        Lock(true);
    conference->channels.FlushPendingRoomData();
}

void CArmRoom::JoinChannels(const std::vector<ResourceItem> &resources)
{
    // Only these two names can supply the channel for roster updates, and the last match wins.
    // Without one it stays noId and UpdateRosterInfo refuses. The names added below are joined as
    // well but do not count for this.
    std::vector<std::string_view> names = {"GEN_ROOM_DEF_CHANN_A_SVR", "GEN_ROOM_DEF_CHANN_GET_A"};
    for (const ResourceItem &resource : resources)
        if (IsChannelNamed(resource, names))
            m_dwChannelAll = resource.id;
    names.push_back("GEN_ROOM_DEF_CHANN_A");
    if (registerFlags & REGISTER_VIDEO_CHANNEL)
        names.push_back("GEN_ROOM_DEF_CHANN_GET_V");
    // The user's own id serves as the id of a channel too, joined whatever the resources say.
    conference->JoinChannel(m_dwUserID, m_dwUserID, {}, *this, false);
    conference->JoinChannels(m_dwUserID, resources, names, *this);
}

int CArmRoom::Unregister(std::uint32_t reason)
{
    if (m_status != ROOM_REGISTERED)
        return UC_ERROR_NOT_AVAILABLE;
    // The room ends before the request leaves and stays ended even if sending fails; the return
    // value speaks only of the sending.
    End(ROOM_UNREGISTERED, reason);
    return conference->Send(CUcSvrUnRegisterRoomRqst{m_dwUserID, m_dwRoomSvrID, m_dwRootRoomId, reason});
}

void CArmRoom::Handle(const CUcSvrUnRegisterRoomRspn &answer)
{
    // After Unregister this is the second End for the room. The first has emptied the observer and
    // the sessions, so those are not told twice.
    conference->LeaveUserChannels(m_dwUserID);
    End(ROOM_UNREGISTERED, answer.result);
    // A user id of 0 means that no registration has succeeded, so there is none to confirm the end
    // of and the sink hears of a closed room instead.
    if (m_pSink && m_dwUserID != 0)
        m_pSink->OnUnregisterConfirm(answer.result);
    else if (m_pSink)
        m_pSink->OnRoomClose(answer.second, answer.first);
}

void CArmRoom::HandleClose(std::uint32_t reason)
{
    conference->channels.Forget(*this);
    End(ROOM_INITED, reason);
    if (m_pSink)
        m_pSink->OnRoomClose(reason, m_dwUserID);
}

void CArmRoom::End(Status status, std::uint32_t reason)
{
    // The status changes first, so an observer or session that calls back into the room finds it
    // no longer registered.
    m_status = status;
    timer.Cancel();
    earlySessions.reset();
    if (IDataObserver *const last = std::exchange(observer, nullptr))
        last->OnRoomGone(m_dwRootRoomId);
    // The map is emptied before the sessions are told, so a call back that adds or removes one
    // cannot disturb this loop.
    for (const auto &[type, session] : std::exchange(sessions, {}))
        session->OnRoomUnregister(reason);
}

// ReportRoomNotice has the first go, and only what it does not take is matched against the list. A
// new unit type needs both an entry in that list and a Handle overload; otherwise it ends in the
// log line.
void CArmRoom::OnChannelData(const CUcPduBase &pdu)
{
    if (!ReportRoomNotice(pdu, m_pSink, m_dwUserID)
        && !pdu.Dispatch<CUcSvrUnRegisterRoomRspn, CUcSvrSetUserRoleRoomRspn, CUcRosterNotifyRoom,
                         CUcSvrRoomCreateSessRspn, CUcRoomSvrDestorySessRspn, CUcSvrRoomCreateSessNotify,
                         CUcSvrSessRegisterRspn, CUcSvrRoomShutUp_Notify, CUcRoomAppDataBase>(
            [this](const auto &unit) { Handle(unit); }))
        UC_LOG(Info, "CArmRoom::HandleSessionData,TYPE=" << pdu.GetType() << ", destid=" << pdu.GetChannelId());
}

// The gate for requests that need a registration. Methods that call the conference directly, such
// as SetUserStatus or ShutUp, pass it by.
int CArmRoom::SendRegistered(UnitView unit, std::uint32_t flags)
{
    return m_status == ROOM_REGISTERED ? conference->Send(unit, flags) : int(UC_ERROR_NOT_AVAILABLE);
}

// Users

int CArmRoom::UpdateRosterInfo(const CUserInfo &own)
{
    UC_LOG(Info, "CArmRoom::UpdateRosterInfo,m_dwChannelAll=" << m_dwChannelAll << ",username=" << own.name);
    if (m_dwChannelAll == noId)
        return UC_ERROR_NOT_AVAILABLE;
    conference->m_userinfo = own;
    // An empty name does not replace the one that the red envelopes already use.
    if (m_hongbao && !own.name.empty())
        m_hongbao->UpdateUserName(own.name);
    return conference->Send(CUcRosterNotifyRoom{m_dwUserID, m_dwChannelAll, {{UT_MODIFY, own}}},
                            FLAG_TO_SELF_TOO | KIND_COMMAND);
}

void CArmRoom::Handle(const CUcRosterNotifyRoom &roster)
{
    if (m_pSink)
        m_pSink->OnRoster(roster.source, roster.updates);
    // Only the first roster after Register starts the wait of one second, and only if a notice is
    // being held. Later notices find hasRoster set and are handled at once. End cancels the timer,
    // so nothing comes up after the room is gone.
    if (!std::exchange(hasRoster, true) && earlySessions)
        timer.Schedule(1s, 1, [this] {
            // Taken out before it is handled, so it cannot be handled a second time.
            if (const auto notice = std::exchange(earlySessions, std::nullopt))
                Handle(*notice);
        });
}

int CArmRoom::SetUserRole(std::uint32_t role, std::uint32_t userId)
{
    // The own role is changed without waiting for the server; its answer then overwrites this with
    // the role it names.
    if (m_status == ROOM_REGISTERED && userId == m_dwUserID)
        conference->m_param.userRole = role;
    return SendRegistered(CUcSvrSetUserRoleRoomRqst{m_dwUserID, m_dwRoomSvrID, userId, std::uint8_t(role)});
}

void CArmRoom::Handle(const CUcSvrSetUserRoleRoomRspn &answer)
{
    if (answer.userId == m_dwUserID)
        conference->m_param.userRole = answer.role;
    if (m_pSink)
        m_pSink->OnUserRole(answer.userId, answer.role, answer.source);
}

int CArmRoom::SetUserPrivilege(std::uint64_t privileges, std::uint32_t userId)
{
    return SendRegistered(CUcSvrSetUserPriRoomRqst{m_dwUserID, m_dwRoomSvrID, userId, privileges});
}

int CArmRoom::SetUserStatus(std::uint32_t status, std::uint32_t userId)
{
    return conference->Send(CUcUserStatusRoomRqst{m_dwUserID, m_dwRoomSvrID, userId, status});
}

int CArmRoom::SetUserSort(std::uint64_t order, std::uint32_t userId)
{
    return conference->Send(CUcSvrSetUserSortRoomRqst{m_dwUserID, m_dwRoomSvrID, userId, order});
}

int CArmRoom::EjectUser(std::uint32_t userId)
{
    // The ejected user's id also stands where other requests name the room server or a channel; a
    // member joins a channel of his own id in JoinChannels.
    return SendRegistered(CUcRoomEjectUserRqst{m_dwUserID, userId, userId});
}

int CArmRoom::EjectUserEx(std::uint32_t userId, std::uint32_t reason)
{
    return SendRegistered(CUcSvrRoomEjectUser_rqst{m_dwUserID, m_dwChannelAll, userId, 0, reason});
}

int CArmRoom::ShutUp(std::uint32_t first, std::uint32_t second)
{
    return conference->Send(CUcSvrRoomShutUp_rqst{m_dwUserID, m_dwChannelAll, first, second});
}

// The room's own state and data

int CArmRoom::Lock(bool lock)
{
    // Remembered only while registered, so that a refused call does not lead to a lock after a
    // later fail-over.
    if (m_status == ROOM_REGISTERED)
        locked = lock;
    return SendRegistered(CUcSvrRoomLockRqst{m_dwUserID, m_dwRootRoomId, lock});
}

int CArmRoom::Publish(std::uint32_t first, std::uint32_t second)
{
    return conference->Send(CUcSvrRoomPublish_Rqst{m_dwUserID, m_dwRoomSvrID, first, second});
}

int CArmRoom::Record(std::uint32_t nType)
{
    UC_CHECK(nType != 0, UC_ERROR_FAILURE);
    return conference->Send(CUcSvrRoomRecord_Rqst{m_dwUserID, m_dwRoomSvrID, nType});
}

int CArmRoom::UpdateResource(const std::vector<ResourceUpdate> &updates)
{
    if (m_status != ROOM_REGISTERED)
        return UC_ERROR_NOT_AVAILABLE;
    CUcUpdateResourceRoomRqst request{m_dwUserID, m_dwRootRoomId};
    // Joining and leaving channels is done by the conference, and the rest is gathered in one
    // request. Of a join and a changed value, say, only the value is in the request, which is sent
    // even when nothing is left for it.
    for (const auto &[action, resource] : updates) {
        // Kept for GetOpt; with several in the list the last one stays.
        if (resource.type == valueResource)
            resourceValue = resource.id;
        if (resource.type == RESOURCE_CHANNEL && action == UT_LEAVE_CHANNEL)
            conference->LeaveChannel(m_dwUserID, resource.id);
        else if (resource.type == RESOURCE_CHANNEL && action == UT_JOIN_CHANNEL)
            conference->JoinChannel(m_dwUserID, resource.id, resource.description, *this);
        else
            request.updates.push_back({action, resource});
    }
    return conference->Send(request);
}

int CArmRoom::SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner)
{
    UC_LOG(Info,
           "CArmRoom::SetToken,strTokenName=" << name << ",bSetOrRemove=" << set << ",strDesc=" << description
                                              << ",bClientOwner=" << clientOwner << ",m_dwUserID=" << m_dwUserID);
    // noId stands for a token that this client does not own.
    const std::uint32_t owner = clientOwner ? m_dwUserID : noId;
    return conference->Send(CUcSvrRoomToken_Rqst{m_dwUserID, m_dwRoomSvrID, owner, name, description, set});
}

int CArmRoom::SetUserData(const std::string &key, const std::string &value)
{
    return conference->Send(CUcSvrRoomUserData_Rqst{m_dwUserID, m_dwRoomSvrID, key, value});
}

int CArmRoom::SetUserDataValue(const std::string &key, std::uint64_t value)
{
    // The number travels as decimal text under a prefixed key, so 7 is stored as "7".
    return SetUserData(std::string(roomValuePrefix) + key, std::to_string(value));
}

int CArmRoom::SendData(std::uint32_t destination, std::uint32_t kind, const CDataPackage &data, bool toSelfToo)
{
    // The observer gets the data before it is sent, whether or not sending then succeeds, and sees
    // the kind without the flag added below. The room has no session type, so a fixed number
    // stands in its place.
    if (m_status == ROOM_REGISTERED && observer)
        observer->OnData(roomAsSession, destination, kind, data);
    const std::uint32_t flags = toSelfToo ? kind | FLAG_TO_SELF_TOO : kind;
    return SendRegistered(CUcSvrRoomappData{m_dwUserID, destination, std::uint16_t(flags), data}, flags);
}

int CArmRoom::SetOpt(int option, std::uint32_t value)
{
    // The two cache options name one block together, in either order; until both are set one half
    // is still noId. The transport hook is accepted without any effect here.
    if (option == ROOM_OPT_CACHE_FILE)
        namedBlock.file = value;
    else if (option == ROOM_OPT_CACHE_BLOCK)
        namedBlock.block = value;
    else if (option != CONF_OPT_TRANSPORT_HOOK)
        return UC_ERROR_NOT_IMPLEMENTED;
    return UC_OK;
}

int CArmRoom::GetOpt(int option, std::uint32_t &value) const
{
    if (option != ROOM_OPT_RESOURCE_VALUE)
        return UC_ERROR_NOT_IMPLEMENTED;
    value = resourceValue;
    return UC_OK;
}

// Sessions

int CArmRoom::CreateSession(std::uint16_t type, const std::vector<ResourceItem> &resources)
{
    UC_LOG(Info, "CRoom::CreateSession, inSessType=" << type << " this=" << this);
    // No request goes out in this case, so the sink gets no confirmation either and the caller
    // must go by the return value.
    if (sessions.contains(type))
        return UC_OK;
    return SendRegistered(CUcSvrRoomCreateSessRqst{m_dwUserID, m_dwRootRoomId, type, resources});
}

int CArmRoom::DestroySession(std::uint16_t type, std::uint32_t reason)
{
    // The session stays in the map until the server's answer takes it out.
    return SendRegistered(CUcSvrRoomDestorySessRqst{m_dwUserID, m_dwRootRoomId, type, reason});
}

CSmartPointer<CArmSession> CArmRoom::GetSession(std::uint16_t type)
{
    const auto found = sessions.find(type);
    if (found == sessions.end())
        return nullptr;
    // A session added after the observer was attached has not been given it yet, so it is handed
    // over here.
    found->second->observer = observer;
    return found->second;
}

void CArmRoom::AddSession(const CSessionInfo &info)
{
    // There is one session for each type. A repeated announcement keeps the existing one and with
    // it the pointers already given out.
    if (!sessions.contains(info.sessionType))
        sessions[info.sessionType] = new CArmSession(info, m_dwUserID, conference, cache);
}

void CArmRoom::Handle(const CUcSvrRoomCreateSessRspn &answer)
{
    if (answer.result == UC_OK)
        AddSession({.svrId = answer.svrId, .rootSvrId = answer.rootSvrId, .sessionType = answer.sessionType});
    if (m_pSink)
        m_pSink->OnCreateSessionConfirm(answer.result, answer.sessionType, answer.resources, answer.svrId);
}

void CArmRoom::Handle(const CUcRoomSvrDestorySessRspn &answer)
{
    // The session leaves the map before it is told, and the extracted node keeps it alive until
    // the call is over.
    if (const auto gone = sessions.extract(answer.sessionType))
        gone.mapped()->OnRoomUnregister(answer.result);
    if (m_pSink)
        m_pSink->OnDestroySessionConfirm(answer.sessionType, answer.result, answer.source);
}

void CArmRoom::Handle(const CUcSvrRoomCreateSessNotify &notice)
{
    if (!hasRoster) {
        // A further early notice replaces the one held.
        earlySessions = notice;
        return;
    }
    for (const CSessionInfo &info : notice.sessions) {
        if (m_status != ROOM_REGISTERED) // the sink may have ended it all
            return;
        AddSession(info);
        // The second argument is true for the last session of the notice, found by comparing
        // addresses, so equal entries are no trouble.
        if (m_pSink)
            m_pSink->OnSessionIndication(info, &info == &notice.sessions.back());
    }
}

void CArmRoom::Handle(const CUcSvrSessRegisterRspn &answer)
{
    // The answer reaches the room but belongs to a session, so it is packed up again and passed on
    // by type.
    if (const auto found = sessions.find(answer.sessionType); found != sessions.end())
        return found->second->OnChannelData(CUcPduBase(answer));
    UC_LOG(Warn,
           "CRoom::HandleSessionRegister, can't find the session, sess type=" << answer.sessionType << ", room id="
                                                                              << m_dwRootRoomId << " this=" << this);
}

int CArmRoom::AttachDataObserver(IDataObserver &attached)
{
    // There is room for one observer, and a second is refused until the first is detached or the
    // room ends.
    if (observer)
        return UC_ERROR_NOT_AVAILABLE;
    observer = &attached;
    for (const auto &[type, session] : sessions)
        session->observer = observer;
    return UC_OK;
}

int CArmRoom::DetachDataObserver()
{
    for (const auto &[type, session] : sessions)
        session->observer = nullptr;
    // Detaching when nothing is attached is reported as an error.
    return std::exchange(observer, nullptr) ? UC_OK : UC_ERROR_NOT_AVAILABLE;
}

// Telephone and red envelopes

int CArmRoom::InvitePhone(const std::string &number, std::uint64_t &globalUserId, const std::string &userName)
{
    UC_CHECK(!number.empty(), UC_ERROR_FAILURE);
    UC_LOG(Info, "CArmRoom::InvitePhone,strPhoneNumber=" << MaskPhoneNumber(number) << " this=" << this);
    // The id made here also goes back to the caller through the reference. The second test catches
    // a number that yields none.
    if (globalUserId == 0)
        globalUserId = UserIdOfPhoneNumber(number);
    if (globalUserId == 0) {
        UC_LOG(Warn, "CArmRoom::InvitePhone,wrong userid=0 this=" << this);
        return UC_ERROR_FAILURE;
    }
    const std::string name = userName.empty() ? NameOfPhoneNumber(number) : userName;
    return conference->Send(CUcSvrRoomInviteTeleUser{m_dwUserID, m_dwRoomSvrID, globalUserId, name, number});
}

int CArmRoom::CancelPhone(const std::string &number)
{
    UC_CHECK(!number.empty(), UC_ERROR_FAILURE);
    UC_LOG(Info,
           "CArmRoom::CancelPhone, m_dwRootRoomId=" << m_dwRootRoomId << ",strPhoneNumber=" << MaskPhoneNumber(number));
    // The cancellation carries 0 where the invitation has the user id, and so goes by the number
    // alone.
    return conference->Send(CUcSvrRoomCancelInviteTeleUser{m_dwUserID, m_dwRootRoomId, 0, number});
}

CSmartPointer<IHongBao> CArmRoom::CreateHongbao(const std::string &address, IHongBaoSink &sink)
{
    // Address and sink matter only for a new object; an existing one is returned as it is. The
    // name is empty if UpdateRosterInfo has not stored any user data yet.
    if (!m_hongbao)
        m_hongbao = new CHongbaoImp(address, conference->m_param.GetIdentity(),
                                    conference->m_userinfo.value_or(CUserInfo()).name, sink);
    return m_hongbao;
}
