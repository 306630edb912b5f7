#pragma once

#include "service/classroom/modules/Backlog.h"
#include "service/classroom/modules/Keeper.h"

namespace service::classroom {

/// Knows who shares his desktop: it shows a latecomer the screen as it is, and ends the share of one who has gone.
class ScreenKeeper final : public Keeper
{
public:
    using Keeper::Keeper;

    void welcome(const Peer &peer) override;
    void onListen(const Peer &peer, std::uint32_t channel) override;
    void onLeave(std::uint32_t id) override;
    bool carry(const Peer &peer, const CUcSvrSessAppData &unit) override;
    bool admitChange(const Peer &peer, const ResourceUpdate &update) override;

private:
    struct Share {
        CUcSvrSessAppData begin;
        Backlog backlog{};
    };

    bool isSharer(std::uint32_t id) const { return share && share->begin.source == id; }

    std::optional<Share> share;
};

}
