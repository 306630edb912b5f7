#pragma once

#include "service/classroom/Keeper.h"
#include "service/classroom/modules/Backlog.h"

#include <map>

namespace service::classroom {

/// Each camera's channel is its owner's alone. The staff says which video is the active one.
class VideoKeeper final : public Keeper
{
public:
    using Keeper::Keeper;

    void welcome(const Peer &peer) override;
    void onListen(const Peer &peer, std::uint32_t channel) override;
    bool carry(const Peer &peer, const CUcSvrSessAppData &unit) override;
    bool admitChange(const Peer &peer, const ResourceUpdate &update) override;

private:
    const ResourceItem *camera(std::uint32_t channel) const;
    void activate(std::uint32_t channel, bool isActive);

    std::map<std::uint32_t, Backlog> backlogs; // by channel
    std::uint32_t activeChannel = 0;
};

}
