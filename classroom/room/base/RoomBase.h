#pragma once

#include "classroom/conference/meeting/Meeting.h"
#include "classroom/room/base/Config.h"
#include "classroom/room/base/ResourceList.h"
#include "classroom/room/base/Sinks.h"
#include "classroom/room/base/UserMgr.h"

class ModuleBase;

/// The room as its modules see it, and their owner. All but `sinks` is for the main thread.
class RoomBase : private PrvgStrategySink
{
public:
    /// Made on first use, with this room as the one argument.
    template <class Module>
    Module &module()
    {
        std::unique_ptr<ModuleBase> &place = modules[Module::sessionType];
        if (!place)
            place = std::make_unique<Module>(*this);
        return static_cast<Module &>(*place);
    }
    /// Null when it has not been made.
    [[nodiscard]] ModuleBase *FindModule(SessionType type) const;
    void ForEachModule(const std::function<void(ModuleBase &)> &work) const;

    /// Another one after each leave, so do not keep it.
    [[nodiscard]] IMeeting &GetMeeting() const { return *m_pIMeeting; }
    [[nodiscard]] std::uint32_t GetServerTime() const { return m_pIMeeting->GetCurrentTimeStamp(); }
    [[nodiscard]] bool IsJoined() const { return joined; }
    [[nodiscard]] bool IsServerFailover() const { return m_bServerFailover; }
    /// How often the application has asked to join. A rejoin does not count.
    [[nodiscard]] std::uint32_t GetVisits() const { return visits; }

    /// The own UserStatus as it was last sent; the roster follows when the server has told everybody.
    [[nodiscard]] std::uint32_t GetMyStatus() const { return m_dwMyStatus; }
    bool SetMyStatus(std::uint32_t status);
    bool SetMyStatusBits(std::uint32_t bits, bool on)
    {
        return SetMyStatus(on ? m_dwMyStatus | bits : m_dwMyStatus & ~bits);
    }
    /// The same for what devices report again and again: it sends only a change.
    void SetDeviceStatus(UserStatus bit, bool on)
    {
        if (bool(m_dwMyStatus & bit) != on)
            SetMyStatusBits(bit, on);
    }
    /// The staff and the server, which has no id, give orders. So does a monitor, who is in no roster.
    [[nodiscard]] bool MayOrder(UserId sender) { return sender == 0 || users.HasRole(sender, ROLE_STAFF); }
    [[nodiscard]] bool MayChange(UserId sender, ResourceList &records, const MeetingResourceUpdate &update)
    {
        return sender == users.own.userId || MayOrder(sender) || records.IsOpenTo(sender, update);
    }

    /// These refuse an empty message. With `toSelfToo` it comes back to the sender.
    bool SendToAll(std::uint32_t flags, std::string_view data, bool toSelfToo = false);
    bool SendToUser(UserId user, std::uint32_t flags, std::string_view data);
    /// Tell the others of the background music.
    void PlayMusic(const std::string &catalog);
    void StopMusic();

    Sinks sinks;
    Config &config = Config::Instance();
    PrvgStrategy privileges{*this};
    UserMgr users{privileges};
    ResourceList resources;

protected:
    RoomBase();
    ~RoomBase();

    void DestroyModules();

    MeetingPointer m_pIMeeting;
    bool joined = false, m_bServerFailover = false;
    std::uint32_t m_dwMyStatus = 0, visits = 0;

private:
    void OnMyPriviledge(std::uint64_t bits) override;

    std::map<SessionType, std::unique_ptr<ModuleBase>> modules;
};
