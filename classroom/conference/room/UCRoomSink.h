/*
 * Declares what a room reports to its listener, from joining and sessions to roster, roles, data
 * and recording, and a second, smaller interface for helpers. The shared base adds user data and
 * tokens, and MayChange, by which the listener can turn down a resource update before it counts.
 * Methods with an empty body may be left out; the others must be implemented.
 */
#pragma once

#include "classroom/conference/room/SharedValues.h"
#include "classroom/conference/units/RoomModuleUnits.h"

/// Hears a room. Users have their ids of the room; `source` is whoever did it.
class IUCRoomSink : public ISharedValuesSink
{
public:
    virtual void OnRegisterConfirm(std::uint32_t result, std::uint32_t userId,
                                   const std::vector<ResourceItem> &resources) = 0;
    virtual void OnUnregisterConfirm(std::uint32_t result) = 0;
    virtual void OnRoomClose(std::uint32_t reason, std::uint32_t userId) = 0;

    virtual void OnCreateSessionConfirm(std::uint32_t /*result*/, std::uint16_t /*type*/,
                                        const std::vector<ResourceItem> &, std::uint32_t /*svrId*/)
    {
    }
    virtual void OnSessionIndication(const CSessionInfo &session, bool last) = 0;
    // Here the type comes first, while OnCreateSessionConfirm begins with the result; both are
    // plain integers, so a mix-up compiles.
    virtual void OnDestroySessionConfirm(std::uint16_t /*type*/, std::uint32_t /*result*/, std::uint32_t /*source*/) {}

    // The updates come by value, so an implementation may move them into its own storage.
    virtual void OnRoster(std::uint32_t source, std::vector<RosterUpdate> updates) = 0;
    virtual void OnResourceUpdate(const std::vector<ResourceUpdate> &updates) = 0;
    virtual void OnUserRole(std::uint32_t userId, std::uint32_t role, std::uint32_t source) = 0;
    virtual void OnUserPrivilege(std::uint32_t userId, std::uint32_t source, std::uint64_t privileges) = 0;
    virtual void OnStatus(std::uint32_t userId, std::uint32_t source, std::uint32_t status) = 0;
    virtual void OnOrder(std::uint32_t userId, std::uint32_t source, std::uint64_t order) = 0;
    virtual void OnRoleNotify(std::uint32_t /*second*/, std::uint32_t /*first*/) {}
    // Here and in OnEjectUserEx the source comes before the user, while the role, privilege,
    // status and order calls name the user first. The types are the same, so the compiler cannot
    // catch a swap.
    virtual void OnEjectUser(std::uint32_t source, std::uint32_t userId) = 0;
    virtual void OnEjectUserEx(std::uint32_t source, std::uint32_t userId, std::uint32_t reason) = 0;
    virtual void OnRoomLock(std::uint32_t source, bool lock) = 0;
    virtual void OnReceiveData(std::uint32_t channel, std::uint32_t source, std::uint32_t kind,
                               const CDataPackage &data) = 0;

    virtual void OnPublish(std::uint32_t type, std::uint32_t userId) = 0;
    virtual void OnRecord(std::uint32_t state, std::uint32_t userId) = 0;
    virtual void OnRecordStatus(const std::string &url, const std::string &id) = 0;
    virtual void OnBroadConfig(const std::string &xml) = 0;
    virtual void OnBroadMsgEx(const std::string &xml) = 0;
    virtual void OnTelSysStatus(bool available) = 0;
    virtual void OnTelCallStatus(const std::string &callId, std::uint32_t reason, std::uint32_t value) = 0;

protected:
    // Protected and not virtual: a listener cannot be deleted through this interface, so its
    // lifetime stays with its owner.
    ~IUCRoomSink() = default;
};

/// Hears what concerns a room's helpers. While there is one, broadcasts come here alone.
class IRoomHelperSink
{
public:
    virtual void OnShutUp(std::uint32_t source, std::uint32_t value) = 0;
    virtual void OnSequences(const std::vector<SequenceDefinition> &definitions) = 0;
    virtual void OnBroadMsg(const std::string &text) = 0;

protected:
    ~IRoomHelperSink() = default;
};
