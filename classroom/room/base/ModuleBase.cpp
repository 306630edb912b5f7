/*
 * Carries what the room's modules share on a conference session. Init registers, OnRegisterConfirm
 * makes the module ready and fills its resources, OnUpdateResource keeps them current, and
 * OnUnRegister takes it all back. Between those two ends the helpers pass data, resource changes
 * and file blocks to the session, and answer with a failure when it or the file interface is
 * absent. Received data of both kinds ends in OnData.
 */
#include "classroom/room/base/ModuleBase.h"

namespace {

constexpr std::string_view defaultChannel = "GEN_SESS_DEF_CHANN_A";

} // namespace

ModuleBase::ModuleBase(RoomBase &room)
    : room(room), resources([this](const MeetingResourceUpdate &update) { return UpdateResource(update); })
{
}

bool ModuleBase::Init(CSmartPointer<IMeetingSession> given)
{
    if (!given)
        return false;
    session = given;
    blocks = nullptr;
    // The cast gives null for a module that is not an IFileBlockSink, which then registers without
    // a file sink.
    const int result = given->Register(*this, dynamic_cast<IFileBlockSink *>(this));
    UC_LOG(Info, "ModuleBase::Init: pSession=" << given.get() << ", result=" << result << " this=" << this);
    return result == UC_OK;
}

UserId ModuleBase::GetNodeUserId(std::uint32_t node) const
{
    return session ? UserId(session->GetGlobalUserID(node)) : 0;
}

void ModuleBase::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    UC_LOG(Info, "ModuleBase::OnRegisterConfirm: nResult=" << result << ", nResource=" << records.size());
    failover = result & CONF_RESULT_FAILOVER;
    // The failover bit is only a remark on the result: a code with nothing else set is a success.
    // Any other bit leaves ready, the resources and the blocks as they were.
    if ((result & ~CONF_RESULT_FAILOVER) == 0) {
        ready = true;
        // The exchange hands out the visit of the last success. If that was 3 and the room still
        // counts 3, the link came back; if it was 2, or there was none, this is a new lesson.
        isBack = std::exchange(lastVisit, room.GetVisits()) == room.GetVisits();
        blocks = given;
        // Emptied first, so that records of an earlier registration do not survive beside the new
        // ones.
        resources.Clear();
        for (const MeetingResource &record : records)
            resources.Add(record);
        m_defChan4All = resources.GetDefaultChannel(defaultChannel);
    }
    UC_LOG(Info, "ModuleBase::OnRegisterConfirm: m_defChan4All=" << m_defChan4All << " this=" << this);
}

void ModuleBase::OnUnRegister(std::uint32_t)
{
    // An override that needs IsReady or the session must use them before calling this; afterwards
    // UpdateResource and SendData refuse.
    ready = false;
    blocks = nullptr;
    session.reset();
    m_defChan4All = 0;
    resources.Clear();
}

bool ModuleBase::MayChange(std::uint64_t user, const MeetingResourceUpdate &update)
{
    // Whoever may order may change anything. For others a staff resource is refused before the
    // room is asked, which in ModuleAudio covers every resource.
    return MayOrder(user) || (!IsForStaff(update.resource) && room.MayChange(UserId(user), resources, update));
}

void ModuleBase::OnUpdateResource(const MeetingResourceUpdates &updates)
{
    resources.ApplyUpdates(updates);
    // Looked up again after each update, as the records it is derived from may have changed.
    m_defChan4All = resources.GetDefaultChannel(defaultChannel);
}

void ModuleBase::OnReceiveData(std::uint32_t flags, std::uint64_t sender, std::string_view data)
{
    OnData(flags, UserId(sender), data);
}

void ModuleBase::OnReceiveAppData(std::uint32_t flags, std::uint64_t sender, std::uint32_t, std::string_view data)
{
    OnData(flags, UserId(sender), data);
}

bool ModuleBase::SendToAll(UnitView payload, bool toSelfToo)
{
    return IsReady() && SendData(m_defChan4All, DATA_CODED, ModulePdu::Encode(payload), toSelfToo) == UC_OK;
}

int ModuleBase::SendData(std::uint32_t channel, std::uint32_t flags, std::string_view payload, bool toSelfToo)
{
    return session && !payload.empty() ? session->SendData(channel, flags, payload, toSelfToo) : int(UC_ERROR_FAILURE);
}

int ModuleBase::SendDataToUser(UserId user, std::uint32_t flags, std::string_view payload)
{
    return session && !payload.empty() ? session->Unicast(std::uint64_t(user), flags, payload) : int(UC_ERROR_FAILURE);
}

bool ModuleBase::SendDataToGroup(std::uint32_t flags, std::string_view payload, bool toSelfToo)
{
    // IsReady includes the session, so the pointer needs no check of its own. Unlike SendData,
    // this refuses before the confirmation.
    return IsReady() && !payload.empty() && session->SendDataToGroup(true, flags, payload, toSelfToo) == UC_OK;
}

bool ModuleBase::UpdateResource(const MeetingResourceUpdate &update)
{
    return session && session->UpdateResource({update}) == UC_OK;
}

bool ModuleBase::SendCacheData(std::uint32_t file, std::uint32_t block, std::string_view data)
{
    // The blocks come with a successful confirmation and go with OnUnRegister. Outside that span
    // this and the calls below answer false.
    return blocks && blocks->SendCacheData(file, block, data) == UC_OK;
}

bool ModuleBase::SetFirstCacheData(std::uint32_t file, std::uint32_t block)
{
    return blocks && blocks->SetFirstCacheData(file, block) == UC_OK;
}

bool ModuleBase::CancelCacheData(std::uint32_t file) { return blocks && blocks->CancelCacheData(file) == UC_OK; }

bool ModuleBase::RequestCacheData(std::uint32_t file, std::uint32_t block, std::uint32_t priority)
{
    UC_LOG(Info, "ModuleBase::RequestCacheData: dwFileHanle=" << file << " this=" << this);
    return blocks && blocks->RequestCacheData(file, block, priority, true) == UC_OK;
}

bool ModuleBase::CancelRequestCacheData(std::uint32_t file)
{
    return blocks && blocks->CancelRequestCacheData(file) == UC_OK;
}

bool ModuleBase::ResetFileHandleOwner(std::uint32_t file, bool owner)
{
    return blocks && blocks->ResetFileHandleOwner(file, owner) == UC_OK;
}
