/*
 * Declares the object on which modules call a meeting and which hears the events of the conference
 * and its room. Calls that concern the room go through InRoom, which refuses them while no room is
 * held; several that name a user pass through OnUser first, where the global id is exchanged for
 * the id in the room. Events arrive by the private overrides, and a failed join is told to the
 * meeting's sink by FailJoin. The conference, the room and the sessions are all held here, and
 * whether m_room is set decides if a call for the room can go out.
 */
#pragma once

#include "classroom/conference/core/ArmConf.h"
#include "classroom/conference/meeting/Meeting.h"
#include "classroom/conference/meeting/RoomRelay.h"
#include "classroom/conference/meeting/SimpleSession.h"

#include <array>

/// The meeting behind IMeeting: it leads a conference from the ping into its root room, and makes that room's sessions
/// into those of the modules.
class CSimpleConfWrapper final : public IMeeting, private IGCCSink, private RoomRelay
{
public:
    explicit CSimpleConfWrapper(bool pingFirst);
    /// Ends everything at once; the object itself goes after the calls that are under way.
    void Destroy();

    int Init(const MeetingParams &params, const MeetingResources &resources, const CUserInfo &own,
             IMeetingSink &sink) override;
    int Join(std::uint32_t role, bool invisible) override;
    int Leave(bool close) override;

    int UpdateRosterInfo(const CUserInfo &own) override;
    // The four setters for a user differ only in the room operation and the width of the value.
    // Since OnUser looks the user up first, one who is not present gives UC_ERROR_NOT_FOUND and
    // the room is not asked.
    int SetUserRole(std::uint32_t role, std::uint64_t user) override
    {
        return OnUser(&CArmRoom::SetUserRole, role, user);
    }
    int SetUserPrivilege(std::uint64_t privileges, std::uint64_t user) override
    {
        return OnUser(&CArmRoom::SetUserPrivilege, privileges, user);
    }
    int SetUserStatus(std::uint32_t status, std::uint64_t user) override
    {
        return OnUser(&CArmRoom::SetUserStatus, status, user);
    }
    int SetUserSort(std::uint64_t order, std::uint64_t user) override
    {
        return OnUser(&CArmRoom::SetUserSort, order, user);
    }
    int EjectUser(std::uint64_t user) override;
    int EjectUserEx(std::uint64_t user, std::uint32_t reason) override;
    int Lock(bool lock) override { return InRoom(&CArmRoom::Lock, lock); }
    int Publish(std::uint32_t first, std::uint32_t second) override
    {
        return InRoom(&CArmRoom::Publish, first, second);
    }
    int Record(std::uint32_t type) override { return InRoom(&CArmRoom::Record, type); }
    int UpdateResource(const MeetingResourceUpdates &updates) override;
    int SetUserData(const std::string &key, const std::string &value) override
    {
        return InRoom(&CArmRoom::SetUserData, key, value);
    }
    int SetUserDataValue(const std::string &key, std::uint64_t value) override
    {
        return InRoom(&CArmRoom::SetUserDataValue, key, value);
    }
    int SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner) override
    {
        return InRoom(&CArmRoom::SetToken, name, set, description, clientOwner);
    }

    int SendDataToUser(std::uint64_t user, std::uint32_t flags, std::string_view data) override;
    int SendData(std::uint32_t destination, std::uint32_t flags, std::string_view data, bool toSelfToo) override;
    int SendDataToGroup(bool toRoot, std::uint32_t flags, std::string_view data, bool toSelfToo) override;

    // The user goes on as a 64-bit id without translation, unlike in the setters above. So InRoom
    // is enough, and a user who is not present gives no UC_ERROR_NOT_FOUND from here.
    int InvitePhone(const std::string &number, std::uint64_t user, const std::string &name) override
    {
        return InRoom(&CArmRoom::InvitePhone, number, user, name);
    }
    int CancelPhone(const std::string &number) override { return InRoom(&CArmRoom::CancelPhone, number); }
    CSmartPointer<IHongBao> CreateHongbao(const std::string &address, IHongBaoSink &sink) override;
    std::unique_ptr<IUploadService> CreateUploadService(const std::string &url, IUploadServiceSink &sink) override;

    std::uint32_t GetCurrentTimeStamp() const override;
    std::string GetBroadConfig() const override;
    int SetISPNet(const std::string &idcId) override;
    std::uint32_t GetCurrentIDC(std::string &idcId) const override;
    int GetOpt(int option, std::uint32_t &value) override;
    int SetOpt(int option, std::uint32_t value) override;

private:
    // Calls a member function of the room, given as a pointer, and hands back its result; without
    // a room the answer is UC_ERROR_QUEUE_STOPPED. The arguments are passed on as lvalues, so an
    // operation that takes an rvalue reference would not compile here.
    int InRoom(auto operation, auto &&...arguments)
    {
        UC_CHECK(m_room, UC_ERROR_QUEUE_STOPPED);
        return (m_room.get()->*operation)(arguments...);
    }
    // ToRoom answers 0 for a user who is not here. With a room that becomes UC_ERROR_NOT_FOUND;
    // without one the call still goes to InRoom, so that a missing room is reported as
    // UC_ERROR_QUEUE_STOPPED, whoever the user is.
    int OnUser(auto operation, auto value, std::uint64_t user)
    {
        const std::uint32_t userId = users->ToRoom(user);
        return m_room && userId == 0 ? int(UC_ERROR_NOT_FOUND) : InRoom(operation, value, userId);
    }

    void FailJoin(int result) { Tell(&IMeetingSink::OnJoinConfirm, std::uint32_t(result), {}); }
    void DropRoom();
    void Reset();

    void OnPingConfirm(int result) override;
    void OnJoinConfirm(const CUcSvrJoinConfRspn &answer) override;
    void OnLeaveConfirm(std::uint32_t result) override;
    void OnLeaveIndication(std::uint32_t reason, std::uint32_t) override;
    void OnNetworkReport(bool poor, bool blocked) override;

    void OnRegisterConfirm(std::uint32_t result, std::uint32_t userId,
                           const std::vector<ResourceItem> &resources) override;
    // A confirmed unregistration and a closed room end in the same handler, so what has to be
    // cleaned up stands in OnRoomClose alone.
    void OnUnregisterConfirm(std::uint32_t result) override { OnRoomClose(result, 0); }
    void OnRoomClose(std::uint32_t reason, std::uint32_t) override;
    void OnSessionIndication(const CSessionInfo &info, bool last) override;

    // The thread on which the meeting was constructed; being const, it stays the same for the
    // object's whole life.
    const std::shared_ptr<CThreadWrapper> thread = CThreadManager::GetCurrentThread();
    const bool pingFirst;
    CSmartPointer<CArmConf> m_conf;
    CSmartPointer<CArmRoom> m_room;
    // Valid indices run from 0 to ST_MAX_SESS_TYPE - 1, so check a type that comes from outside
    // before it is used as an index.
    std::array<CSmartPointer<CSimpleSession>, ST_MAX_SESS_TYPE> sessions;
    ConferenceIdentity identity;
    CUserInfo own;
    bool invisible = false;
    std::vector<ResourceItem> resources{{.type = RESOURCE_CODEC, .id = 0}}; // the audio codec leads
    std::uint32_t confRootId = 0, confChannelId = 0;
    // Optional because 0 can be a reason as well: only an empty value means that no such end has
    // been noted.
    std::optional<std::uint32_t> roomEnd; // why the server has ended the room alone, while we leave the rest
    CTimerWrapper timer;                  // for the next ping, or the answer to the registration
};
