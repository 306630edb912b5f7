/*
 * Starts, pauses and stops the broadcast and the recording, and keeps the time from which the
 * running time is computed. A request goes to the meeting first, and the stored state changes only
 * once it is accepted. After a server failure OnFailover sets the states aside, and
 * JoinRoomFinished later restores them for staff or, in other cases, lets an organizer start what
 * the configuration wants.
 */
#include "classroom/room/routine/Broadcast.h"

#include "classroom/room/base/ModuleBase.h"

bool Broadcast::Publish(STATE action)
{
    if (action == now.publish)
        return false;
    const std::uint32_t serverTime = room.GetServerTime();
    UC_LOG(Info,
           "RoomImpl::Publish: old state=" << now.publish << ", new action=" << action << ", begintime=" << beginTime
                                           << ", svr time=" << serverTime);
    if (room.GetMeeting().Publish(action, std::uint32_t(room.config.m_nLongDelay)) != UC_OK)
        return false;
    const STATE old = std::exchange(now.publish, action);
    if (!IsRunning(old) && action == STATE_STARTED) {
        SetPublishTime(serverTime);
        if (room.config.m_bRecordWithBroadcast)
            Record(STATE_STARTED);
    } else if ((old == STATE_STARTED && action == STATE_PAUSED) || (old == STATE_PAUSED && action == STATE_STARTED)) {
        // One subtraction serves both ways. Begun at 10000 and paused at 70000, beginTime becomes
        // 60000, the time run; resumed at 100000, it becomes 40000, a start moved forward by the
        // pause.
        SetPublishTime(serverTime - beginTime);
    } else if (IsRunning(old) && !IsRunning(action)) {
        SetPublishTime(0);
    }
    return true;
}

void Broadcast::SetPublishTime(std::uint32_t time)
{
    UC_LOG(Info, "RoomImpl::SetPublishTime: time=" << time << " this=" << this);
    beginTime = time;
    room.GetMeeting().SetUserDataValue(beginTimeKey, time);
}

bool Broadcast::Record(STATE action)
{
    if (action == now.record)
        return false;
    UC_LOG(Info, "RoomImpl::Record: action=" << action << " this=" << this);
    if (room.GetMeeting().Record(action) != UC_OK)
        return false;
    now.record = action;
    return true;
}

std::uint32_t Broadcast::GetRunningTime() const
{
    // The own idea of the server's time may lag behind that of whoever started it.
    if (now.publish == STATE_STARTED)
        return std::uint32_t(std::max(0, std::int32_t(room.GetServerTime() - beginTime))) / 1000;
    return now.publish == STATE_PAUSED ? beginTime / 1000 : 0;
}

void Broadcast::Report(void (IRoomEvent::*event)(STATE), STATE state)
{
    if (state == STATE_STARTED)
        room.ForEachModule(&ModuleBase::OnKeyFrameWanted);
    room.sinks.Tell(event, state);
}

void Broadcast::OnFailover()
{
    // A second loss may come before the first is made good.
    saved = saved.value_or(now);
    // Publish and Record refuse a state that is already set, so without this a restart on the new
    // server would return at once.
    now = {STATE_STOPPED, STATE_STOPPED};
}

void Broadcast::JoinRoomFinished()
{
    if (!room.IsJoined())
        return;
    const States before = std::exchange(saved, std::nullopt).value_or(States());
    if (room.IsServerFailover() && room.users.own.HasRole(ROLE_STAFF))
        return Restore(before);
    if (!room.users.own.HasRole(ROLE_ORGANIZER))
        return;
    if (room.config.m_bBroadcastAuto && !IsRunning(now.publish))
        Publish(STATE_STARTED);
    if (room.config.m_bRecordAuto && !IsRunning(now.record))
        Record(STATE_STARTED);
}

// The new server has a time of its own: a running broadcast counts from now, a paused one keeps what it has run.
void Broadcast::Restore(States before)
{
    // Publish sets no time when it goes from stopped to paused, so the time run is written to the
    // new server here.
    if (IsRunning(before.publish) && !IsRunning(now.publish) && Publish(before.publish)
        && before.publish == STATE_PAUSED)
        SetPublishTime(beginTime);
    // Publish may have started the recording already, when it goes with the broadcast; the check
    // then skips a second request.
    if (IsRunning(before.record) && !IsRunning(now.record))
        Record(before.record);
}

void Broadcast::Reset()
{
    now = {};
    saved.reset();
    beginTime = 0;
}
