/*
 * Keeps the lock and the settings for browser viewers in step with the room's resources. OnJoin
 * fills in what the room lacks and announces how things stand; after that OnResourceUpdate applies
 * changes and tells the application only of values that differ from the last ones told.
 */
#include "classroom/room/routine/RoomSwitches.h"

#include "classroom/room/routine/RoomMessages.h"

std::int32_t RoomSwitches::Seed(Resource resource, std::int32_t value)
{
    // What the room has already wins over the configuration: with 1 stored and 2 configured, the
    // answer is 1 and nothing is written.
    if (room.resources.Find(resource))
        return room.resources.GetValue(resource);
    Set(resource, value);
    return value;
}

void RoomSwitches::OnJoin()
{
    const Config &config = room.config;
    Seed(IpadFlags, std::int32_t(config.m_dwIpadFlags));
    Seed(IpadDelay, config.m_nIpadDelay);
    webLayout = Seed(WebLayout, config.m_nDefaultWebLayout);
    pushUserQuantity = Seed(PushUserQuantity, config.m_bPushWebUserCount);
    pushUserList = Seed(PushUserList, config.m_bPushWebUserList);
    if (!room.resources.Find(TelMeeting))
        room.resources.SetText(TelMeeting, config.m_strTelMeetingXml, 0);
    // These three are told at every join, changed or not; the lock only when it is closed now or
    // was before.
    room.sinks.Tell(&IRoomEvent::OnRoomWebLayoutChange, webLayout);
    room.sinks.Tell(&IRoomEvent::OnRoomWebHasUserQuantity, pushUserQuantity);
    room.sinks.Tell(&IRoomEvent::OnRoomWebHasUserlist, pushUserList);
    // It may have been opened while we were away.
    if (const bool isLocked = room.resources.GetValue(Lock); isLocked || locked)
        OnRoomLock(isLocked);
}

void RoomSwitches::OnResourceUpdate(const MeetingResourceUpdates &updates)
{
    for (const MeetingResourceUpdate &update : updates) {
        // The echo of an earlier change to the token would undo a later one.
        const MeetingResource &record = update.resource;
        if (record.type != RoomMessages::tokenResource || UserId(record.owner) != room.users.own.userId)
            room.resources.ApplyUpdates({update});
        // Compared after each update, so a closing and an opening in one batch are both told. The
        // three below are compared once, after the batch, and only their final values count.
        if (record.type == Lock)
            Follow(Lock, locked, &IRoomEvent::OnRoomLock);
    }
    Follow(WebLayout, webLayout, &IRoomEvent::OnRoomWebLayoutChange);
    Follow(PushUserQuantity, pushUserQuantity, &IRoomEvent::OnRoomWebHasUserQuantity);
    Follow(PushUserList, pushUserList, &IRoomEvent::OnRoomWebHasUserlist);
}
