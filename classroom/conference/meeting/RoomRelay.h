/*
 * Stands between the room, which calls the private overrides through IUCRoomSink, and the
 * meeting's sink, which knows only global user ids. The overrides look ids up in the shared user
 * table and end in Tell, the one place that checks for a sink. The derived meeting fills in the
 * sink and clears it to silence everything at once.
 */
#pragma once

#include "classroom/conference/meeting/MeetingSink.h"
#include "classroom/conference/meeting/ValuesRelay.h"
#include "classroom/conference/room/UCRoomSink.h"

/// The half of a meeting that hands what happens in the room on to the meeting's sink, with global user ids.
class RoomRelay : public ValuesRelay<IUCRoomSink, IMeetingSink>
{
protected:
    // The table is shared because the meeting's sessions translate with the same one.
    RoomRelay() : ValuesRelay(std::make_shared<UserIds>()) {}

    /// Calls the sink, if there is one.
    template <class... Parameters>
    void Tell(void (IMeetingSink::*callback)(Parameters...), std::type_identity_t<Parameters>... arguments)
    {
        // The types come from the callback alone, so a literal such as "" or 2 converts to what
        // the sink expects. Nothing may follow the call, since the sink may destroy the meeting in
        // it.
        if (m_pSink)
            (m_pSink->*callback)(arguments...);
    }

private:
    void OnRoster(std::uint32_t source, std::vector<RosterUpdate> updates) override;
    void OnResourceUpdate(const std::vector<ResourceUpdate> &updates) override;
    void OnUserRole(std::uint32_t userId, std::uint32_t role, std::uint32_t source) override;
    void OnUserPrivilege(std::uint32_t userId, std::uint32_t source, std::uint64_t privileges) override;
    void OnStatus(std::uint32_t userId, std::uint32_t source, std::uint32_t status) override;
    void OnOrder(std::uint32_t userId, std::uint32_t source, std::uint64_t order) override;
    void OnEjectUser(std::uint32_t source, std::uint32_t userId) override;
    void OnEjectUserEx(std::uint32_t source, std::uint32_t userId, std::uint32_t reason) override;
    void OnRoomLock(std::uint32_t source, bool lock) override;
    void OnReceiveData(std::uint32_t channel, std::uint32_t source, std::uint32_t kind,
                       const CDataPackage &data) override;
    void OnPublish(std::uint32_t type, std::uint32_t userId) override;
    void OnRecord(std::uint32_t state, std::uint32_t userId) override;
    void OnRecordStatus(const std::string &url, const std::string &id) override;
    // True marks a change during the conference; the configuration at the join is told with false.
    void OnBroadConfig(const std::string &xml) override { Tell(&IMeetingSink::OnBroadConfig, xml, true); }
    void OnBroadMsgEx(const std::string &xml) override { Tell(&IMeetingSink::OnBroadMsgEx, xml); }
    void OnTelSysStatus(bool available) override { Tell(&IMeetingSink::OnTelSysStatus, available); }
    void OnTelCallStatus(const std::string &callId, std::uint32_t reason, std::uint32_t value) override;
    // Gives the base class the global id for a room id.
    std::uint64_t GlobalIdOfHolder(std::uint32_t userId) const override { return users->ToGlobal(userId); }
};
