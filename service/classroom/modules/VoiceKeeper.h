#pragma once

#include "classroom/base/EngineClock.h"
#include "service/classroom/Keeper.h"

#include <array>

namespace service::classroom {

/// Takes each voice to the speakers and to the listeners, under a key by which clients keep voices apart. They have
/// room for four: a fifth is heard when one of these has paused, and the staff at once.
class VoiceKeeper final : public Keeper
{
public:
    using Keeper::Keeper;

    bool carry(const Peer &peer, const CUcSvrSessAppData &unit) override;
    bool admitChange(const Peer &peer, const ResourceUpdate &) override { return peer.isStaff; }

private:
    struct Voice {
        std::uint32_t speaker = 0;
        bool isStaff = false;
        EngineClock::time_point lastHeard{};
    };

    std::optional<int> keyOf(const Peer &speaker);

    std::array<Voice, 4> voices;
};

}
