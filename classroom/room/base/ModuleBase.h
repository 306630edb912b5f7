#pragma once

#include "classroom/room/base/ModulePdu.h"
#include "classroom/room/base/RoomBase.h"
#include "classroom/room/base/XmlMessage.h"

/// What a leader of the lesson can ask of somebody.
enum ControlOperation : std::uint8_t {
    CONTROL_OPEN_MIC = 1,
    CONTROL_CLOSE_MIC = 2,
    CONTROL_OPEN_CAMERA = 3,
    CONTROL_CLOSE_CAMERA = 4,
    CONTROL_FORBID_CHAT = 6,
    CONTROL_ALLOW_CHAT = 7,
    CONTROL_USE_CLIENT = 8,
    CONTROL_EJECT = 10,
    CONTROL_INVITE_WEB_MIC = 13,
    CONTROL_CLOSE_WEB_MIC = 14,
    CONTROL_PUT_IN_ORDER = 16,
    CONTROL_TAKE_OUT_OF_ORDER = 17,
    CONTROL_ALL_HANDS_DOWN = 19,
    CONTROL_EJECT_EX = 20,
};

/// One feature of the room, on one session of the conference. A module names its `static constexpr SessionType
/// sessionType`. Who overrides OnRegisterConfirm, OnUnRegister or OnUpdateResource calls the one here.
class ModuleBase : public IMeetingSessionSink
{
public:
    explicit ModuleBase(RoomBase &room);
    virtual ~ModuleBase() = default;

    /// Registers on the session, with the module as file sink when it is an IFileBlockSink.
    bool Init(CSmartPointer<IMeetingSession> given);
    /// Time to read the configuration: after Init, and when the module's part of it has come anew.
    virtual void SetFeature() {}
    [[nodiscard]] bool IsReady() const { return session && ready; }
    [[nodiscard]] bool HasSession() const { return bool(session); }
    [[nodiscard]] UserId GetNodeUserId(std::uint32_t node) const;

    bool MayOrder(std::uint64_t user) override { return room.MayOrder(UserId(user)); }
    bool MayChange(std::uint64_t user, const MeetingResourceUpdate &update) override;
    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    /// Comes once for every session, also when the room is left or lost.
    void OnUnRegister(std::uint32_t reason) override;
    void OnUpdateResource(const MeetingResourceUpdates &updates) override;
    /// Both lead to OnData, for a module that does not mind to whom it was sent.
    void OnReceiveData(std::uint32_t flags, std::uint64_t sender, std::string_view data) override;
    void OnReceiveAppData(std::uint32_t flags, std::uint64_t sender, std::uint32_t, std::string_view data) override;

    /// What the room tells every module that exists.
    virtual void OnUserJoin(const UserInfo &) {}
    virtual void OnUserLeave(UserId) {}
    virtual void OnKeyFrameWanted() {}                // the broadcast or the recording starts
    virtual void OnDeviceControl(ControlOperation) {} // 1 to 4, from somebody who may
    virtual void OnChatEnable(bool /*isAllowed*/) {}  // for the own user
    virtual void OnLogo() {}                          // the configuration's has been fetched
    virtual void OnRelease() {}                       // the sinks are about to fall silent

protected:
    /// These two answer the session's code, and UC_ERROR_FAILURE without a session or for an empty payload.
    int SendData(std::uint32_t channel, std::uint32_t flags, std::string_view payload, bool toSelfToo = false);
    int SendDataToUser(UserId user, std::uint32_t flags, std::string_view payload);
    bool SendDataToGroup(std::uint32_t flags, std::string_view payload, bool toSelfToo = false);
    bool SendToAll(UnitView payload, bool toSelfToo = false); // coded, on the default channel
    bool UpdateResource(const MeetingResourceUpdate &update);

    virtual void OnData(std::uint32_t /*flags*/, UserId /*sender*/, std::string_view /*data*/) {}
    /// What no attendee makes, not even as the first to come.
    [[nodiscard]] virtual bool IsForStaff(const MeetingResource &) const { return false; }

    /// Of IFileBlock; false without one.
    bool SendCacheData(std::uint32_t file, std::uint32_t block, std::string_view data);
    bool SetFirstCacheData(std::uint32_t file, std::uint32_t block);
    bool CancelCacheData(std::uint32_t file);
    bool RequestCacheData(std::uint32_t file, std::uint32_t block, std::uint32_t priority);
    bool CancelRequestCacheData(std::uint32_t file);
    bool ResetFileHandleOwner(std::uint32_t file, bool owner);

    RoomBase &room;
    CSmartPointer<IMeetingSession> session;
    IFileBlock *blocks = nullptr;
    ResourceList resources;
    std::uint32_t m_defChan4All = 0;
    bool ready = false, failover = false;
    bool isBack = false; // after a lost link; else what the module holds is of an earlier lesson

private:
    std::optional<std::uint32_t> lastVisit;
};

/// The base of a module's share of IRoutine: bool LotteryBegin() { return module().Lottery(1, ""); }
template <class Module>
class ModuleOperations
{
protected:
    using Text = const std::string &;

    ~ModuleOperations() = default;
    virtual RoomBase &GetRoom() = 0;
    Module &module() { return GetRoom().template module<Module>(); }
};
