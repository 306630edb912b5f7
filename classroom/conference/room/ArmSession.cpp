/*
 * Takes one session from registration through sending to its end. Calls become request units that
 * go out through the shared conference state; the answers come back through OnChannelData, which
 * picks a Handle overload that updates the session and tells the sink. Init comes first, then
 * Register, and a successful answer opens the session and brings the user id that later requests
 * carry. Blocks of files go through the shared cache, and the session reports them once the cache
 * has them.
 */
#include "classroom/conference/room/ArmSession.h"

namespace {

const std::string valuePrefix = "sessuserdata_value_";
// A session of this type may send data in any status; SendData_i makes the exception.
constexpr std::uint16_t sendsUnregistered = 19; // a session type

} // namespace

// Inside the body the names conference and cache mean the parameters, which have been moved from,
// and not the members.
CArmSession::CArmSession(const CSessionInfo &info, std::uint32_t roomUserId,
                         std::shared_ptr<ConferenceState> conference, CSmartPointer<CArmCacheMgr> cache)
    : conference(std::move(conference)), cache(std::move(cache)), type(info.sessionType), roomUserId(roomUserId),
      rootSvrId(info.rootSvrId), m_dwSvrID(info.svrId)
{
    UC_LOG(Info, "CSession::CSession, nSessionType=" << type << " this=" << this);
}

CArmSession::~CArmSession()
{
    UC_LOG(Info, "CSession::~CSession this=" << this);
    // The joins gave this object out as a callback, so it has to be withdrawn before the object
    // goes.
    conference->channels.Forget(*this);
}

int CArmSession::Init(IUCSessionSink *sink)
{
    UC_CHECK(!m_pSink || !sink, UC_ERROR_NOT_AVAILABLE);
    m_pSink = sink;
    // Null resets the status as well, and Unregister is refused from then on, so an open session
    // is unregistered before its sink is taken away.
    m_status = SESS_STATUS_INIT;
    return UC_OK;
}

int CArmSession::Register()
{
    UC_CHECK(m_status == SESS_STATUS_INIT, UC_ERROR_NOT_AVAILABLE);
    UC_LOG(Info,
           "CSession::Register,SESSION type=" << type << ", m_dwSvrID=" << m_dwSvrID << ", rootsvrid=" << rootSvrId
                                              << ", userid=" << roomUserId << " this=" << this);
    // From here a second Register is refused until End or Init sets the status back.
    m_status = SESS_STATUS_REGISTERING;
    // The room's user id goes out here, because the session's own comes only with the answer.
    return conference->Send(CUcSvrSessRegistRqst{roomUserId, m_dwSvrID, rootSvrId});
}

void CArmSession::Handle(const CUcSvrSessRegisterRspn &answer)
{
    UC_LOG(Info,
           "CSession::HandleSessionRegister, SESSTYPE=" << type << ", result=" << answer.result
                                                        << ",resource size=" << answer.resources.size()
                                                        << ", userid=" << answer.userId << " this=" << this);
    // A failure leaves the status and the ids as they are; the sink learns of it from the result
    // below.
    if (IsSuccess(answer.result)) {
        userId = answer.userId;
        // The value from the answer takes the place of the server id given at construction, and
        // later requests carry it.
        m_dwSvrID = answer.sessionValue;
        // The status is open before the sink is told, so the sink can already send from inside
        // OnRegisterConfirm.
        m_status = SESS_STATUS_OPEN;
        // The user's own id serves as a channel number too.
        conference->JoinChannel(userId, userId, {}, *this, false);
        conference->JoinChannels(userId, answer.resources, {"GEN_SESS_DEF_CHANN_A"}, *this);
        cache->OnSessionRegistered({userId, type}, conference->m_bFailover);
    }
    if (m_pSink)
        m_pSink->OnRegisterConfirm(conference->WithFailover(answer.result), answer.userId, answer.sessionValue,
                                   answer.resources);
    // The flush comes last and also after a failure, so the sink has its confirmation before
    // anything that the flush lets through.
    conference->channels.FlushPendingRoomData();
}

int CArmSession::Unregister(std::uint32_t reason)
{
    UC_LOG(Info, "CSession::Unregister, TYPE=" << type << " this=" << this);
    // The observer goes at once, even when the call is then refused, while the status stays until
    // the answer arrives.
    observer = nullptr;
    // This relies on the order of Status: NONE and INIT lie below REGISTERING, so a registration
    // still under way can be called off.
    if (m_status < SESS_STATUS_REGISTERING)
        return UC_ERROR_NOT_AVAILABLE;
    return conference->Send(CUcSvrSessUnRegisterRqst{userId, m_dwSvrID, rootSvrId, reason});
}

void CArmSession::Handle(const CUcSvrSessUnRegisterRspn &answer)
{
    UC_LOG(Info, "CSession::HandleSessionUnRegister this=" << this);
    // The channels are left under the user id of the registration that ends, before the sink hears
    // of it and may register again.
    conference->LeaveUserChannels(userId);
    End(answer.result);
}

// The room is ending, so no request is sent and no answer awaited: the callbacks are dropped and
// the session ends at once.
void CArmSession::OnRoomUnregister(std::uint32_t reason)
{
    conference->channels.Forget(*this);
    End(reason);
}

void CArmSession::End(std::uint32_t reason)
{
    // Back at INIT and with its sink kept, the session can be registered again without another
    // Init. The sink is told last, when the state is already settled.
    m_status = SESS_STATUS_INIT;
    observer = nullptr;
    if (m_pSink)
        m_pSink->OnUnregisterConfirm(reason);
}

void CArmSession::OnChannelData(const CUcPduBase &pdu)
{
    // A new kind of unit needs both an entry in this list and a Handle overload. The result is not
    // looked at, so a unit outside the list has no effect.
    pdu.Dispatch<CUcSvrSessAppData, CUcSvrSessRegisterRspn, CUcSvrSessUnRegisterRspn, CUcSvrSessUpdateResourceRspn,
                 CUcSvrQueryUserIdRspn, CUcSvrSessAFHandleRspn, CUcSvrSessSendCacheDataRspn, CUcSvrRequestCacheDataRspn,
                 CUcSvrRequestCacheDataRspnEx, CUcSvrSessionVideoSubChangNotify, CUcSvrSessToken_Rspn,
                 CUcSvrSessTokenListNotify, CUcSvrSessUserData_Rspn, CUcSvrSessUserDataListNotify,
                 CUcSvrSpeakerChannNumNotify>([this](const auto &unit) { Handle(unit); });
}

// Data

int CArmSession::SendData(std::uint32_t destination, std::uint32_t flags, const CDataPackage &data, bool toSelfToo)
{
    // Pacing comes before the change of thread, so a caller on any thread gets the refusal itself;
    // anything but 0 is one.
    if (const int refusal = pacer.Admit(flags, data.GetPackageLength()))
        return refusal;
    // While there is at most one speaker, voice is sent reliably.
    if (IsVoice(flags) && singleSpeaker)
        flags |= FLAG_RELIABLE;
    if (thread->IsCurrent())
        return SendData_i(destination, flags, data, toSelfToo);
    // The smart pointer keeps the session alive until the task has run, and the package is
    // captured by value because the caller's reference may be gone by then. The result of
    // SendData_i is lost on this path.
    return thread->GetMsgQueue().Post([self = CSmartPointer(this), destination, flags, data = data, toSelfToo] {
        self->SendData_i(destination, flags, data, toSelfToo);
    });
}

// Runs on the session's thread, since the status, the observer and the watched channels have no
// lock.
int CArmSession::SendData_i(std::uint32_t destination, std::uint32_t flags, const CDataPackage &data, bool toSelfToo)
{
    if (m_status != SESS_STATUS_OPEN && type != sendsUnregistered)
        return UC_ERROR_NOT_AVAILABLE;
    // A channel known to have no viewers swallows the package and still answers UC_OK, so the
    // sender sees no error. The observer is not shown it either.
    if (const auto channel = watched.find(destination); channel != watched.end() && !channel->second)
        return UC_OK;
    if (destination == 0)
        UC_LOG(Info, "CSession::SendData_i, destid is 0, sessiontype=" << type << " this=" << this);
    if (observer)
        observer->OnData(type, destination, flags, data);
    // Set after the observer's turn, which therefore sees the flags without it.
    if (toSelfToo)
        flags |= FLAG_TO_SELF_TOO;
    // The unit carries only the low 16 bits of the flags, while Send gets them all: 0x10004
    // travels as 0x0004 in the unit.
    return conference->Send(CUcSvrSessAppData{userId, destination, std::uint16_t(flags), data}, flags);
}

void CArmSession::Handle(const CUcSvrSessAppData &unit)
{
    if (m_pSink)
        m_pSink->OnReceiveData(unit.channelId, unit.source, unit.flags, unit.data);
}

void CArmSession::Handle(const CUcSvrSpeakerChannNumNotify &notice)
{
    UC_LOG(Info, "CArmSession::HandleSpeakerChannelNum,NUM=" << notice.number << " this=" << this);
    // 0 and 1 count as a single speaker; from 2 on SendData no longer makes voice reliable.
    singleSpeaker = notice.number < 2;
    conference->SetSpeakerChannelNum(notice.number);
}

int CArmSession::SetOpt(int option, std::uint32_t value)
{
    // The transport hook is accepted without effect, so callers that set it on a session get no
    // error.
    if (option != SESS_OPT_MAX_SEND_BW)
        return option == CONF_OPT_TRANSPORT_HOOK ? UC_OK : UC_ERROR_NOT_IMPLEMENTED;
    UC_LOG(Info, "CSession::SetOpt, set max send bw=" << value << " this=" << this);
    // A kilobit is 1024 bits or 128 bytes, so 512 becomes 65536 bytes a second. The cast comes
    // first because from 33554432 on the product no longer fits 32 bits.
    pacer.SetBudget(std::uint64_t(value) * 128);
    return UC_OK;
}

int CArmSession::GetOpt(int option, std::uint32_t &value) const
{
    // For another option the caller's value stays untouched.
    if (option != SESS_OPT_ROOT_SVR_ID)
        return UC_ERROR_NOT_IMPLEMENTED;
    value = rootSvrId;
    return UC_OK;
}

// Resources

int CArmSession::UpdateResource(const std::vector<ResourceUpdate> &updates)
{
    if (m_status != SESS_STATUS_OPEN)
        return UC_ERROR_NOT_AVAILABLE;
    CUcSvrSessUpdateResourceRqst request{userId, rootSvrId};
    // Joining and leaving a channel is done through the conference alone, and the rest is gathered
    // into one request. With a join of channel 5 and a removal of channel 6, 5 is joined, 6 is
    // left, and the request holds only the removal.
    for (const auto &[action, resource] : updates) {
        const bool isChannel = resource.type == RESOURCE_CHANNEL;
        if (isChannel && (action == UT_REMOVE || action == UT_LEAVE_CHANNEL))
            conference->LeaveChannel(userId, resource.id);
        if (isChannel && action == UT_JOIN_CHANNEL)
            conference->JoinChannel(userId, resource.id, resource.description, *this);
        // A removed channel does not stop here: it was left above, and the server must still hear
        // of the removal.
        if (isChannel && (action == UT_JOIN_CHANNEL || action == UT_LEAVE_CHANNEL))
            continue;
        if (isChannel)
            UC_LOG(Info, "CSession::UpdateResource, type=" << action << ", des=" << resource.description);
        request.updates.push_back({action, resource});
    }
    // When joins and leaves were all there was, nothing is left to ask of the server.
    return request.updates.empty() ? UC_OK : conference->Send(request);
}

void CArmSession::Handle(const CUcSvrSessUpdateResourceRspn &answer)
{
    const std::vector<ResourceUpdate> updates = Permitted(m_pSink, answer);
    // Channels are followed before the sink sees the list, so OnChannelSubscribe for a new video
    // channel comes ahead of its OnResourceUpdate.
    for (const ResourceUpdate &update : updates)
        if (update.resource.type == RESOURCE_CHANNEL)
            FollowChannel(update);
    if (m_pSink)
        m_pSink->OnResourceUpdate(updates);
}

void CArmSession::FollowChannel(const ResourceUpdate &update)
{
    const auto &[action, channel] = update;
    if (action == UT_REMOVE) {
        // Forgotten, so that the same id starts afresh if it is added again.
        watched.erase(channel.id);
        conference->LeaveChannel(userId, channel.id);
    }
    // Announced a second time, it has its viewers.
    if (action == UT_ADD && channel.owner == userId && channel.description.find("VIDEO_") != std::string::npos
        && !watched.contains(channel.id)) {
        UC_LOG(Info, "CSession::HandleResourceUpdate, don't send video this=" << this);
        // The user's own new video channel starts without viewers, and SendData_i holds its
        // packages back until a notice says that someone has subscribed.
        SetSubscribed(channel.id, false);
    }
}

void CArmSession::SetSubscribed(std::uint32_t channel, bool subscribed)
{
    UC_LOG(Info,
           "CSession::HandleChannelSubscribe, sub=" << subscribed << ", channelid=" << channel << " this=" << this);
    // A channel not seen before counts as watched. A first call with false is therefore a change
    // and is reported, while a first call with true is only stored.
    bool &isWatched = watched.try_emplace(channel, true).first->second;
    // The exchange stores the new state and yields the old one, so a repeated notice stays silent.
    // The sink gets the state negated.
    if (std::exchange(isWatched, subscribed) != subscribed && m_pSink)
        m_pSink->OnChannelSubscribe(!subscribed, channel);
}

int CArmSession::QueryUserId(std::uint32_t id)
{
    // An id that has been answered once is served from the map, inside the call; the others cost a
    // request.
    const auto found = queriedIds.find(id);
    if (found == queriedIds.end())
        return conference->Send(CUcSvrQueryUserIdRqst{userId, m_dwSvrID, id});
    if (m_pSink)
        m_pSink->OnQueryUserIdConfirm(id, found->second);
    return UC_OK;
}

void CArmSession::Handle(const CUcSvrQueryUserIdRspn &answer)
{
    queriedIds[answer.id] = answer.found;
    // The answer is in the map now, so this call finds it and tells the sink instead of asking
    // again.
    QueryUserId(answer.id);
}

// User data and tokens

int CArmSession::SetUserData(const std::string &key, const std::string &value)
{
    return conference->Send(CUcSvrSessUserData_Rqst{userId, m_dwSvrID, key, value});
}

int CArmSession::SetUserDataValue(const std::string &key, std::uint64_t value)
{
    // The prefix marks the key of a number: key "a" with value 7 is stored as
    // "sessuserdata_value_a" with the text "7".
    return SetUserData(valuePrefix + key, std::to_string(value));
}

int CArmSession::SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner)
{
    UC_LOG(Info,
           "CArmSession::SetToken,strTokenName=" << name << ",bSetOrRemove=" << set << ",strDesc=" << description
                                                 << ",bClientOwner=" << clientOwner << ",m_dwUserID=" << userId);
    // The token belongs to this user only with clientOwner; otherwise the owner is given as noId.
    return conference->Send(
        CUcSvrSessToken_Rqst{userId, m_dwSvrID, clientOwner ? userId : noId, name, description, set});
}

void CArmSession::Handle(const CUcSvrSessTokenListNotify &list)
{
    // The sink is checked for every token, because it may take itself away with Init from inside
    // the callback.
    for (const CTokenInfo &token : list.tokens)
        if (m_pSink)
            m_pSink->OnTokenChanged(token.owner, token.name, token.description, token.set);
}

void CArmSession::Handle(const CUcSvrSessUserData_Rspn &answer)
{
    ReportUserData(m_pSink, valuePrefix, answer.key, answer.value);
}

void CArmSession::Handle(const CUcSvrSessUserDataListNotify &list)
{
    for (const auto &[key, value] : list.entries)
        ReportUserData(m_pSink, valuePrefix, key, value);
}

// Files

int CArmSession::RequestAFHandle(std::uint32_t count)
{
    // The user id and the server's session value in the request are valid only once the
    // registration is answered.
    UC_CHECK(m_status == SESS_STATUS_OPEN, UC_ERROR_NOT_AVAILABLE);
    return conference->Send(CUcSvrSessAFHandleRqst{userId, m_dwSvrID, count});
}

void CArmSession::Handle(const CUcSvrSessAFHandleRspn &answer)
{
    if (m_pSink)
        m_pSink->OnAFHandle(answer.firstHandle, answer.count);
}

int CArmSession::RequestCacheData(BlockId id, std::uint32_t priority, bool directData)
{
    const int result = cache->RequestCacheData({userId, type}, id, priority, directData);
    // UC_OK means that the cache has the block already.
    if (result == UC_OK)
        ReportBlock(id);
    // An insufficient block is no error for the caller: it is reported later, when its pieces have
    // come in.
    return result == UC_ERROR_INSUFFICIENT ? UC_OK : result;
}

int CArmSession::ResetFileHandleOwner(std::uint32_t file, bool owner)
{
    cache->ResetFileHandleOwner(file, userId, owner, conference->m_bFailover);
    return UC_OK;
}

void CArmSession::Handle(const CUcSvrSessSendCacheDataRspn &answer)
{
    // Only a success goes further, which is why the sink is given a fixed UC_OK.
    if (answer.result != UC_OK)
        return;
    cache->HandleCacheDataSendConfirm({answer.fileHandle, answer.blockId});
    if (m_pSink)
        m_pSink->OnSendCacheDataConfirm({answer.fileHandle, answer.blockId}, UC_OK);
}

void CArmSession::Handle(const CUcSvrRequestCacheDataRspn &piece)
{
    // Any result but UC_OK reports nothing.
    if (cache->HandleCacheDataReveive(piece) == UC_OK)
        ReportBlock({piece.fileHandle, piece.blockId});
}

void CArmSession::Handle(const CUcSvrRequestCacheDataRspnEx &answer)
{
    // The answer brings an address in place of data, so there is no block to report yet.
    cache->HandleCacheURL({answer.fileHandle, answer.blockId}, answer.url, answer.channelId);
}

// To be called only after the cache has answered UC_OK for the block, since what GetCache returns
// is dereferenced without a check.
void CArmSession::ReportBlock(BlockId id)
{
    if (m_pSink)
        m_pSink->OnRequestCacheData(id, CDataPackage(*cache->GetCache(id))); // a copy: the sink may cancel the file
}
