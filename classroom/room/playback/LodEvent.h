#pragma once

#include <cstdint>
#include <string>

enum LodType : std::int32_t { LOD_LOCAL = 1, LOD_SERVER, LOD_RELAY };

/// What can be played into the room: a file of one user's machine or of the server, or another conference.
struct LiveodItem {
    LodType type = LOD_SERVER;
    std::string id{}, name{};
    std::int32_t playTimes = 1;
    std::uint32_t totalTime = 0, currentTime = 0;
};

/// What the room tells of playback on demand, on the main thread.
class ILodEvent
{
public:
    virtual void OnLodJoinConfirm(bool /*isReady*/) {}
    virtual void OnLodFailed(const std::string & /*id*/) {}
    virtual void OnLodStart(const LiveodItem &) {}
    virtual void OnLodSkip(const LiveodItem &) {}
    virtual void OnLodPause(const LiveodItem &) {}
    virtual void OnLodStop(const LiveodItem &) {}
    virtual void OnLodPlaying(const LiveodItem &) {}
    virtual void OnLodResourceAdd(const LiveodItem &) {}
    virtual void OnLodResourceRemove(const std::string & /*id*/) {}

protected:
    ~ILodEvent() = default;
};
