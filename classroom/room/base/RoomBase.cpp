/*
 * Owns the modules and the meeting, and carries status, messages and privileges between them.
 * Sending requires a joined room, and results of the meeting are reduced to true or false. Changes
 * to the shared records reach the meeting through the updater given to the resource list.
 */
#include "classroom/room/base/RoomBase.h"

#include "classroom/room/base/ModuleBase.h"

// The updater captures the room and not the meeting: `resources` is built before `m_pIMeeting`,
// and the meeting is replaced later, so the pointer must be read at each call.
RoomBase::RoomBase()
    : resources([this](const MeetingResourceUpdate &update) { return m_pIMeeting->UpdateResource({update}) == UC_OK; }),
      m_pIMeeting(CreateMeeting())
{
}

RoomBase::~RoomBase() { DestroyModules(); }

void RoomBase::DestroyModules()
{
    // Those with devices first: their threads call the others.
    for (const SessionType type : {SESSION_VIDEO, SESSION_AUDIO})
        modules.extract(type);
    // Extracting takes the entry out of the map before the module is destroyed, so a lookup from
    // its destructor finds nothing. Asking for empty() each time also covers entries that appear
    // meanwhile.
    while (!modules.empty())
        modules.extract(modules.begin());
}

ModuleBase *RoomBase::FindModule(SessionType type) const
{
    const auto found = modules.find(type);
    return found != modules.end() ? found->second.get() : nullptr;
}

void RoomBase::ForEachModule(const std::function<void(ModuleBase &)> &work) const
{
    // A place can be null while its module is still being constructed, because module() makes the
    // entry first.
    for (const auto &[type, module] : modules)
        if (module)
            work(*module);
}

bool RoomBase::SetMyStatus(std::uint32_t status)
{
    UC_LOG(Info, "RoomImpl::SetMyStatus: m_dwMyStatus=" << m_dwMyStatus << ", dwStatus" << status << " this=" << this);
    // The status is kept even when it cannot be sent, so later bit changes build on it.
    m_dwMyStatus = status;
    return joined && m_pIMeeting->SetUserStatus(status, config.m_myInfo.m_dwUserID) == UC_OK;
}

bool RoomBase::SendToAll(std::uint32_t flags, std::string_view data, bool toSelfToo)
{
    // Without a record of that name the channel is 0.
    const std::uint32_t channel = resources.GetDefaultChannel("GEN_ROOM_DEF_CHANN_A");
    return joined && !data.empty() && m_pIMeeting->SendData(channel, flags, data, toSelfToo) == UC_OK;
}

bool RoomBase::SendToUser(UserId user, std::uint32_t flags, std::string_view data)
{
    return joined && !data.empty() && m_pIMeeting->SendDataToUser(std::uint64_t(user), flags, data) == UC_OK;
}

void RoomBase::PlayMusic(const std::string &catalog)
{
    XmlElement message("ems");
    message.attribute("type", "playmusic").attribute("catalog", catalog);
    SendToAll(DATA_XML | DATA_MARK_BIT,
              message.attribute("senderId", std::int32_t(config.m_myInfo.m_dwUserID)).print());
}

void RoomBase::StopMusic()
{
    XmlElement message("ems");
    message.attribute("type", "stopmusic");
    SendToAll(DATA_XML, message.attribute("senderId", std::int32_t(config.m_myInfo.m_dwUserID)).print());
}

void RoomBase::OnMyPriviledge(std::uint64_t bits)
{
    // The own privileges live in two places, the configuration and the roster, and both must
    // change together.
    config.m_myInfo.privileges = bits;
    users.SetMyPriviledge(bits);
}
