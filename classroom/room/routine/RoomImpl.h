#pragma once

#include "classroom/room/routine/Broadcast.h"
#include "classroom/room/routine/ConfigReader.h"
#include "classroom/room/routine/RoomMessages.h"
#include "classroom/room/routine/RoomRoster.h"
#include "classroom/room/routine/RoomServices.h"
#include "classroom/room/routine/RoomSwitches.h"

/// Joins the conference, joins it again when it is lost, starts the modules, and hands what the conference tells to the
/// part of the room that it concerns.
class RoomImpl final : public RoomBase, public IMeetingSink
{
public:
    RoomImpl() = default;
    ~RoomImpl();

    /// False while it is in the room or on its way there.
    bool JoinRoom();
    /// `close` ends the lesson for all. On the way in it gives up, without a report.
    bool LeaveRoom(bool close);
    /// Lets go of the conference, and calls nobody: a module may be in the middle of its work.
    void Abandon();

    ConfigReader configReader{*this};
    RoomRoster roster{*this};
    RoomSwitches switches{*this};
    Broadcast broadcast{*this};
    Rollcall rollcall{*this};
    RoomMessages messages{*this, rollcall};
    RoomServices services{*this};

private:
    enum class Stage { Outside, Joining, Inside, Leaving };

    bool AskToJoin();
    void RejoinSoon(std::chrono::seconds pause = std::chrono::seconds(2));
    void Rejoin();
    void RenewMeeting();
    void Reset();
    void Enter(const MeetingResources &records);
    void Exit();
    void ExitForGood();
    void EndLesson(LeaveReason reason);
    void OnEjected(std::uint64_t user, std::uint64_t by, LeaveReason reason);
    void ReportBandwidth();

    void OnJoinConfirm(std::uint32_t result, const MeetingResources &records) override;
    void OnLeaveConfirm(std::uint32_t result) override;
    void OnLeaveIndication(std::uint32_t reason) override;
    void OnSessionIndication(std::uint32_t type, CSmartPointer<IMeetingSession> session, bool) override;
    void OnSetUserData(const std::string &key, std::uint64_t value) override;
    using IMeetingSink::OnSetUserData;

    using Id = std::uint64_t;
    using Text = const std::string &;
    bool MayOrder(Id user) override { return RoomBase::MayOrder(UserId(user)); }
    bool MayChange(Id user, const MeetingResourceUpdate &update) override;
    void OnRoster(const std::vector<RosterUpdate> &updates) override { roster.OnRoster(updates); }
    void OnUserRole(Id user, std::uint32_t role, Id by) override
    {
        if (MayOrder(by))
            roster.OnUserRole(user, std::uint8_t(role));
    }
    void OnUserPriviledge(Id user, Id by, std::uint64_t bits) override
    {
        if (MayOrder(by))
            roster.OnUserPriviledge(user, bits);
    }
    void OnStatus(Id user, Id by, std::uint32_t status) override
    {
        if (user == by || MayOrder(by))
            roster.OnStatus(user, status);
    }
    void OnOrder(Id user, Id by, std::uint64_t order) override
    {
        if (user == by || MayOrder(by))
            roster.OnOrder(user, order);
    }
    void OnEjectUser(Id user, Id by) override { OnEjected(user, by, LEAVE_EJECTED); }
    void OnEjectUserEx(Id user, Id by, std::uint32_t) override { OnEjected(user, by, LEAVE_EJECTED_EX); }
    void OnResourceUpdate(const MeetingResourceUpdates &updates) override { switches.OnResourceUpdate(updates); }
    void OnRoomLock(Id by, bool lock) override
    {
        if (MayOrder(by))
            switches.OnRoomLock(lock);
    }
    void OnUnicast(std::uint32_t flags, Id sender, std::string_view data) override
    {
        messages.OnData(flags, sender, false, data);
    }
    void OnUnicastEx(std::uint32_t flags, Id sender, std::uint32_t, std::string_view data) override
    {
        messages.OnData(flags, sender, true, data);
    }
    void OnBroadcastData(std::uint32_t flags, std::string_view data) override { messages.OnData(flags, 0, true, data); }
    void OnPublish(std::uint32_t state, Id) override { broadcast.OnPublish(STATE(state)); }
    void OnRecord(std::uint32_t state, Id, Text, Text) override { broadcast.OnRecord(STATE(state)); }
    void OnBroadConfig(Text xml, bool updateAfter) override { configReader.OnConfigUpdate(xml, updateAfter); }
    void OnBroadMsgEx(Text xml) override { services.OnBroadMsgEx(xml); }
    void OnTelSysStatus(bool canCall) override { sinks.Tell(&IRoomEvent::OnTelSysStatus, canCall); }
    void OnTelCallStatus(Text number, std::uint32_t status, std::uint32_t callStatus) override
    {
        sinks.Tell(&IRoomEvent::OnTelCallStatus, number, status, callStatus);
    }
    void OnNetworkReport(NetworkLevel level, bool) override { sinks.Tell(&IRoomEvent::OnNetworkReport, level); }

    Stage stage = Stage::Outside;
    bool isInitialised = false; // the meeting
    bool m_bEjected = false;    // and told so: the leave that follows is no news
    CTimerWrapper reJoinTimer, joinFinishTimer, bandwidthTimer;
};
