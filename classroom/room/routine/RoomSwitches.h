#pragma once

#include "classroom/room/base/RoomBase.h"

/// The room's shared resources that stand for a switch or a number: its lock, and what viewers in a browser are shown.
class RoomSwitches
{
public:
    enum Resource : std::uint16_t {
        WebLayout = 8,
        PushUserQuantity = 10,
        FakeUserBaseQuantity = 13,
        PushUserList = 14,
        Lock = 17,
        IpadFlags = 21,
        TelMeeting = 27,
        IpadDelay = 28,
    };

    /// Of the others, whoever comes first makes them.
    [[nodiscard]] static bool IsForStaff(std::uint16_t number)
    {
        return number == Lock || number == FakeUserBaseQuantity;
    }

    explicit RoomSwitches(RoomBase &room) : room(room) {}

    bool Set(Resource resource, std::int32_t value) { return room.resources.SetValue(resource, value, 0); }

    /// Gives the room what it does not have yet, from the configuration, and tells how things stand.
    void OnJoin();
    void OnResourceUpdate(const MeetingResourceUpdates &updates);
    void OnRoomLock(bool isLocked)
    {
        locked = isLocked;
        room.sinks.Tell(&IRoomEvent::OnRoomLock, isLocked);
    }

private:
    std::int32_t Seed(Resource resource, std::int32_t value);
    template <class Value>
    void Follow(Resource resource, Value &told, void (IRoomEvent::*event)(Value))
    {
        const auto value = Value(room.resources.GetValue(resource));
        if (std::exchange(told, value) != value)
            room.sinks.Tell(event, value);
    }

    RoomBase &room;
    std::int32_t webLayout = 0;
    bool locked = false, pushUserQuantity = false, pushUserList = false;
};
