#pragma once

#include "classroom/conference/units/ConferenceUnits.h"

/// Hears a conference. Any of these calls may release it.
class IGCCSink
{
public:
    /// With 0, Join may follow.
    virtual void OnPingConfirm(int result) = 0;
    /// Without an answer of the server, only the result is set.
    virtual void OnJoinConfirm(const CUcSvrJoinConfRspn &answer) = 0;
    virtual void OnLeaveConfirm(std::uint32_t result) = 0;
    virtual void OnLeaveIndication(std::uint32_t reason, std::uint32_t second) = 0;
    /// `blocked`: it is this client that cannot send, and not the server that finds the way slow.
    virtual void OnNetworkReport(bool poor, bool blocked) = 0;

    virtual void OnRoomCreateConfirm(std::uint32_t /*result*/, const CRoomInfo &) {}
    virtual void OnRoomCreateIndication(const CRoomInfo &) {}
    virtual void OnRoomDestroyConfirm(std::uint32_t /*roomId*/, std::uint32_t /*result*/, std::uint32_t /*by*/) {}
    virtual void OnRoomDestroyIndication(std::uint32_t /*roomId*/, std::uint32_t /*result*/, std::uint32_t /*by*/) {}

protected:
    ~IGCCSink() = default;
};
