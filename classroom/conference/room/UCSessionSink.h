/*
 * Declares what a session reports to its listener: registration, resources, data, cached blocks
 * and channel subscribers, on top of the user data and tokens of the shared base.
 */
#pragma once

#include "classroom/conference/cache/BlockId.h"
#include "classroom/conference/room/SharedValues.h"

/// Hears a session. Users have their ids of the session.
class IUCSessionSink : public ISharedValuesSink
{
public:
    virtual void OnRegisterConfirm(std::uint32_t result, std::uint32_t userId, std::uint32_t svrId,
                                   const std::vector<ResourceItem> &resources) = 0;
    virtual void OnUnregisterConfirm(std::uint32_t reason) = 0;
    virtual void OnResourceUpdate(const std::vector<ResourceUpdate> &updates) = 0;
    // Has the same parameter types as its namesake in IUCRoomSink, so a class derived from both
    // would serve both with one override and could not tell them apart.
    virtual void OnReceiveData(std::uint32_t channel, std::uint32_t source, std::uint32_t flags,
                               const CDataPackage &data) = 0;
    virtual void OnQueryUserIdConfirm(std::uint32_t /*id*/, std::uint32_t /*userId*/) {}
    virtual void OnAFHandle(std::uint32_t firstHandle, std::uint32_t count) = 0;
    virtual void OnSendCacheDataConfirm(BlockId id, std::uint32_t result) = 0;
    virtual void OnRequestCacheData(BlockId id, const CDataPackage &data) = 0;
    virtual void OnChannelSubscribe(bool noSubscriber, std::uint32_t channel) = 0;

protected:
    ~IUCSessionSink() = default;
};
