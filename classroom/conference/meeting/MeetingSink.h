#pragma once

#include "classroom/conference/meeting/MeetingSession.h"

enum NetworkLevel : std::uint32_t { NETWORK_POOR = 20, NETWORK_GOOD = 80 };

/// What a meeting tells, on the main thread. Any of these calls may leave, join or destroy it. `by` is whoever did it,
/// 0 when that is no user whom we know.
class IMeetingSink : public IMeetingValuesSink
{
public:
    /// IsSuccess(result & ~CONF_RESULT_FAILOVER) tells whether we are in.
    virtual void OnJoinConfirm(std::uint32_t result, const MeetingResources &resources) = 0;
    virtual void OnLeaveConfirm(std::uint32_t result) = 0;
    /// Nobody joins again by himself. After a loss or a move Join does; it refuses when the server has ended it for
    /// good.
    virtual void OnLeaveIndication(std::uint32_t reason) = 0;
    virtual void OnSessionIndication(std::uint32_t /*type*/, CSmartPointer<IMeetingSession>, bool /*last*/) {}

    /// Also without an entry.
    virtual void OnRoster(const std::vector<RosterUpdate> &) {}
    virtual void OnResourceUpdate(const MeetingResourceUpdates &) {}
    virtual void OnUserRole(std::uint64_t /*user*/, std::uint32_t /*role*/, std::uint64_t /*by*/) {}
    virtual void OnUserPriviledge(std::uint64_t /*user*/, std::uint64_t /*by*/, std::uint64_t /*privileges*/) {}
    virtual void OnStatus(std::uint64_t /*user*/, std::uint64_t /*by*/, std::uint32_t /*status*/) {}
    virtual void OnOrder(std::uint64_t /*user*/, std::uint64_t /*by*/, std::uint64_t /*order*/) {}
    virtual void OnEjectUser(std::uint64_t /*user*/, std::uint64_t /*by*/) {}
    virtual void OnEjectUserEx(std::uint64_t /*user*/, std::uint64_t /*by*/, std::uint32_t /*reason*/) {}
    virtual void OnRoomLock(std::uint64_t /*by*/, bool /*lock*/) {}

    /// What was sent to a user or to the group, and what was sent to a channel.
    virtual void OnUnicast(std::uint32_t /*flags*/, std::uint64_t /*sender*/, std::string_view /*data*/) {}
    virtual void OnUnicastEx(std::uint32_t /*flags*/, std::uint64_t /*sender*/, std::uint32_t /*channel*/,
                             std::string_view /*data*/)
    {
    }

    /// What the server says to everybody. This conference client has no such unit.
    virtual void OnBroadcastData(std::uint32_t /*flags*/, std::string_view /*data*/) {}

    virtual void OnPublish(std::uint32_t /*type*/, std::uint64_t /*by*/) {}
    /// Only the end of a recording, type 2, has the two texts.
    virtual void OnRecord(std::uint32_t /*type*/, std::uint64_t /*by*/, const std::string & /*id*/,
                          const std::string & /*url*/)
    {
    }
    /// Without `updateAfter` it is the configuration that comes ahead of OnJoinConfirm.
    virtual void OnBroadConfig(const std::string & /*xml*/, bool /*updateAfter*/) {}
    virtual void OnBroadMsgEx(const std::string & /*xml*/) {}
    virtual void OnTelSysStatus(bool /*canCall*/) {}
    virtual void OnTelCallStatus(const std::string & /*number*/, std::uint32_t /*status*/, std::uint32_t /*callStatus*/)
    {
    }
    /// `ofSending`: it is this client that has found out, and not the server.
    virtual void OnNetworkReport(NetworkLevel, bool /*ofSending*/) {}

protected:
    ~IMeetingSink() = default;
};
