/*
 * Carries calls and events between a module and one conference session, exchanging global user ids
 * for those of the session on the way. Register stores the module's sinks and asks the session to
 * register; the confirmation brings the own id and the server ids on which group sends and token
 * holders depend. From then on requests go down to m_session and its events come up to the sinks.
 * Detach ends this for good: it clears `attached`, which the requests test first, and the sinks,
 * which the events test. The session object itself is kept, so a call that has just passed the
 * test still finds it.
 */
#include "classroom/conference/meeting/SimpleSession.h"

namespace {

// The bytes of the data. Most lie in one piece and need not be copied into `room`.
std::string_view flatten(const CDataPackage &data, std::string &room)
{
    std::array<iovec, 2> parts{};
    if (data.Gather(parts) > 1) {
        room = data.FlattenPackage();
        return room;
    }
    return {static_cast<const char *>(parts[0].iov_base), parts[0].iov_len};
}

} // namespace

// From Init on, the session reports its events to this object. The pointer is used at once, so it
// must not be null.
CSimpleSession::CSimpleSession(std::uint16_t type, CSmartPointer<CArmSession> session, std::shared_ptr<UserIds> users)
    : ValuesRelay(std::move(users)), type(type), m_session(std::move(session))
{
    m_session->Init(this);
}

// The exchange lets only the first caller through, so a second Detach does nothing. The sinks are
// cleared before Unregister, so that nothing which the session reports from there on reaches the
// module.
void CSimpleSession::Detach(bool unregister)
{
    if (!attached.exchange(false))
        return;
    m_pSink = nullptr;
    m_pFileSink = nullptr;
    if (unregister)
        m_session->Unregister(0);
    m_session->Init(nullptr);
}

int CSimpleSession::Register(IMeetingSessionSink &sink, IFileBlockSink *fileSink)
{
    UC_CHECK(attached, UC_ERROR_QUEUE_STOPPED);
    // Both sinks are in place before the request goes out, so the confirmation finds them however
    // early it comes.
    m_pSink = &sink;
    m_pFileSink = fileSink;
    return m_session->Register();
}

void CSimpleSession::OnRegisterConfirm(std::uint32_t result, std::uint32_t userId, std::uint32_t server,
                                       const std::vector<ResourceItem> &resources)
{
    UC_LOG(Info, "CSimpleSession::OnRegisterConfirm,nResult=" << result << ", userid=" << userId << ", type=" << type);
    // Modules know but one success.
    if (std::uint32_t root = 0; IsSuccess(result & ~CONF_RESULT_FAILOVER)) {
        result &= CONF_RESULT_FAILOVER;
        m_session->GetOpt(SESS_OPT_ROOT_SVR_ID, root);
        ownId = userId;
        svrId = server;
        rootSvrId = root;
    }
    // The ids are stored by now, so the module may ask for its id or send to the group from within
    // this call. It gets the file interface only if it gave a file sink to Register.
    if (m_pSink)
        m_pSink->OnRegisterConfirm(result, users->ToMeeting(resources), m_pFileSink ? this : nullptr);
}

void CSimpleSession::OnUnregisterConfirm(std::uint32_t reason)
{
    // Detach clears m_pSink, so the pointer is saved first. The module is told last, when the
    // session is already detached: a request made from within OnUnRegister is refused. After an
    // earlier Detach the saved pointer is null and nobody is told.
    IMeetingSessionSink *const last = m_pSink;
    Detach(false);
    if (last)
        last->OnUnRegister(reason);
}

// Resources and data

int CSimpleSession::UpdateResource(const MeetingResourceUpdates &updates)
{
    UC_CHECK(attached, UC_ERROR_QUEUE_STOPPED);
    // Owners are translated twice: from the global id to the room's in ToRoom, then to the
    // session's own here. With no updates nothing is sent, and that counts as success.
    std::vector<ResourceUpdate> converted = users->ToRoom(updates);
    for (ResourceUpdate &update : converted)
        update.resource.owner = m_session->GetInSessionId(update.resource.owner);
    return converted.empty() ? UC_OK : m_session->UpdateResource(converted);
}

void CSimpleSession::OnResourceUpdate(const std::vector<ResourceUpdate> &updates)
{
    if (m_pSink && !updates.empty())
        m_pSink->OnUpdateResource(users->ToMeeting(updates));
}

void CSimpleSession::OnChannelSubscribe(bool noSubscriber, std::uint32_t channel)
{
    if (m_pSink)
        m_pSink->OnChannelSubscribe(noSubscriber, channel);
}

int CSimpleSession::Unicast(std::uint64_t user, std::uint32_t flags, std::string_view data)
{
    UC_CHECK(attached, UC_ERROR_QUEUE_STOPPED);
    const std::uint32_t userId = users->ToRoom(user);
    UC_LOG(Info, "CSimpleSession::Unicast,llGlobalUserID=" << user << ", dwUserID=" << userId << " this=" << this);
    // A user who is not present is refused here, since 0 stands for no user and must not be turned
    // into a destination.
    return userId == 0 ? int(UC_ERROR_FAILURE) : SendData(m_session->GetInSessionId(userId), flags, data, false);
}

int CSimpleSession::SendData(std::uint32_t destination, std::uint32_t flags, std::string_view data, bool toSelfToo)
{
    UC_CHECK(attached, UC_ERROR_QUEUE_STOPPED);
    return m_session->SendData(destination, flags, CDataPackage::Wrap(data), toSelfToo);
}

int CSimpleSession::SendDataToGroup(bool toRoot, std::uint32_t flags, std::string_view data, bool toSelfToo)
{
    // Both server ids are 0 until a registration has succeeded, so a module should wait for
    // OnRegisterConfirm before it sends to a group.
    return SendData(toRoot ? rootSvrId : svrId, flags, data, toSelfToo);
}

void CSimpleSession::OnReceiveData(std::uint32_t channel, std::uint32_t source, std::uint32_t flags,
                                   const CDataPackage &data)
{
    // `room` lives until the sink returns, and so does the view that may point into it; a sink
    // that needs the bytes later must copy them. Channels up to lastChannelId go to
    // OnReceiveAppData together with their number, those above it to OnReceiveData without it.
    std::string room;
    if (m_pSink && channel > lastChannelId)
        m_pSink->OnReceiveData(flags, users->ToGlobal(source), flatten(data, room));
    else if (m_pSink)
        m_pSink->OnReceiveAppData(flags, users->ToGlobal(source), channel, flatten(data, room));
}

// User data and tokens

int CSimpleSession::SetUserData(const std::string &key, const std::string &value)
{
    UC_CHECK(attached, UC_ERROR_NOT_AVAILABLE);
    return m_session->SetUserData(key, value);
}

int CSimpleSession::SetUserDataValue(const std::string &key, std::uint64_t value)
{
    UC_CHECK(attached, UC_ERROR_NOT_AVAILABLE);
    return m_session->SetUserDataValue(key, value);
}

int CSimpleSession::SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner)
{
    UC_CHECK(attached, UC_ERROR_NOT_AVAILABLE);
    return m_session->SetToken(name, set, description, clientOwner);
}

std::uint64_t CSimpleSession::GlobalIdOfHolder(std::uint32_t userId) const
{
    // A holder is named by his id in the session, which lies as far from our own there as his room
    // id lies from ours. With ownRoomId 0x1515, ownId 0x1520 and holder 0x1620 the sum is 0x1615,
    // which ToGlobal looks up. noId means that nobody holds the token and gives 0.
    return userId == noId ? 0 : users->ToGlobal(users->ownRoomId + userId - ownId);
}

// Files

int CSimpleSession::RequestAFHandle(std::uint32_t count)
{
    UC_CHECK(attached, UC_ERROR_NOT_AVAILABLE);
    return m_session->RequestAFHandle(count);
}

int CSimpleSession::SendCacheData(std::uint32_t file, std::uint32_t block, std::string_view data)
{
    UC_CHECK(attached, UC_ERROR_NOT_AVAILABLE);
    return m_session->SendCacheData({file, block}, CDataPackage::Wrap(data));
}

int CSimpleSession::SetFirstCacheData(std::uint32_t file, std::uint32_t block)
{
    return attached ? m_session->SetFirstCacheData({file, block}) : int(UC_ERROR_FAILURE);
}

int CSimpleSession::CancelCacheData(std::uint32_t file)
{
    return attached ? m_session->CancelCacheData(file) : int(UC_ERROR_FAILURE);
}

int CSimpleSession::RequestCacheData(std::uint32_t file, std::uint32_t block, std::uint32_t priority, bool directData)
{
    return attached ? m_session->RequestCacheData({file, block}, priority, directData) : int(UC_ERROR_FAILURE);
}

int CSimpleSession::CancelRequestCacheData(std::uint32_t file)
{
    return attached ? m_session->CancelRequestCacheData(file) : int(UC_ERROR_FAILURE);
}

int CSimpleSession::ResetFileHandleOwner(std::uint32_t file, bool owner)
{
    return attached ? m_session->ResetFileHandleOwner(file, owner) : int(UC_ERROR_FAILURE);
}

void CSimpleSession::OnAFHandle(std::uint32_t firstHandle, std::uint32_t count)
{
    if (m_pFileSink)
        m_pFileSink->OnAFHandle(firstHandle, count);
}

void CSimpleSession::OnSendCacheDataConfirm(BlockId id, std::uint32_t result)
{
    if (m_pFileSink)
        m_pFileSink->OnSendCacheData(id.file, id.block, result);
}

void CSimpleSession::OnRequestCacheData(BlockId id, const CDataPackage &data)
{
    UC_LOG(Info, "CSimpleSession::OnRequestCacheData, dwFileHandle=" << id.file << ", dwBlockID=" << id.block);
    // The file sink gets the block in one piece, whatever pieces the package consists of.
    if (m_pFileSink)
        m_pFileSink->OnRequestCacheData(id.file, id.block, data.FlattenPackage());
}
