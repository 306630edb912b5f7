#pragma once

#include "classroom/room/base/RoomBase.h"

/// Whether the lesson is being broadcast and recorded, and for how long it has run.
class Broadcast
{
public:
    static constexpr const char *beginTimeKey = "udk.begin.broadcast.time";

    explicit Broadcast(RoomBase &room) : room(room) {}

    /// False also when that is the state already.
    bool Publish(STATE action);
    bool Record(STATE action);
    [[nodiscard]] std::uint32_t GetRunningTime() const; // in seconds

    /// What the server tells.
    void OnPublish(STATE state)
    {
        now.publish = state;
        Report(&IRoomEvent::OnRoomPublish, state);
    }
    void OnRecord(STATE state)
    {
        now.record = state;
        Report(&IRoomEvent::OnRoomRecord, state);
    }
    void OnBeginTime(std::uint32_t time) { beginTime = time; }

    /// Keeps the states for a server that will not know them.
    void OnFailover();
    /// Starts what the configuration wants started, or what ran before the server failed.
    void JoinRoomFinished();
    void Reset();

private:
    struct States {
        STATE publish = STATE_NONE, record = STATE_NONE;
    };

    void Restore(States before);
    void SetPublishTime(std::uint32_t time);
    void Report(void (IRoomEvent::*event)(STATE), STATE state);

    RoomBase &room;
    States now;
    std::optional<States> saved;
    std::uint32_t beginTime = 0; // in the server's milliseconds: when it began or, while paused, how long it has run
};
