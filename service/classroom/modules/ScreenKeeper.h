#pragma once

#include "service/classroom/Keeper.h"
#include "service/classroom/modules/Backlog.h"

#include <map>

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
    bool isSharer(std::uint32_t id) const { return begin && begin->source == id; }
    void start(const CUcSvrSessAppData &unit);

    std::optional<CUcSvrSessAppData> begin;    // of the share that runs
    std::map<std::uint32_t, Backlog> backlogs; // by user: frames take another link, and may overtake his begin
};

}
