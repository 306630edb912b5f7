#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/units/LiveOnDemandUnits.h"
#include "service/classroom/Keeper.h"

namespace service::classroom {

/// Plays files into the room for the staff. It keeps the time and opens the channels of sound and picture, but has no
/// media to send on them. Relays and local files play until they are stopped.
class PlaybackKeeper final : public Keeper
{
public:
    using Keeper::Keeper;

    void welcome(const Peer &peer) override;
    bool carry(const Peer &peer, const CUcSvrSessAppData &unit) override;
    bool admitChange(const Peer &peer, const ResourceUpdate &update) override;

private:
    using Request = CUcLiveOnDemandLiveFile_extension;
    using Answer = CUcLiveOnDemandLiveFileRspnEx1;

    struct Playing {
        std::string file;
        std::uint32_t length, loops;
        std::uint32_t zeroTick; // when it was, or would have been, at its start
    };

    /// Nothing for a file that the server does not have, 0 for one without an end.
    std::optional<std::uint32_t> lengthOf(const std::string &file) const;
    std::uint32_t position() const { return GetTickCount() - playing->zeroTick; }
    Answer started() const;
    void play(const Peer &peer, const Request &request);
    void skip(const Request &request);
    void stop(std::string file, std::uint32_t played);
    void tick();
    void changeChannels(UpdateAction action);

    std::optional<Playing> playing;
    CTimerWrapper timer;
};

}
