#include "classroom/room/routine/Rollcall.h"

#include "classroom/room/routine/roomPayloads.h"

#include <ctime>

namespace {

constexpr std::uint32_t pauseMs = 35000;

std::uint32_t timeOfDay() { return std::uint32_t(std::time(nullptr)); }

} // namespace

XmlElement Rollcall::Message(const char *type) const
{
    XmlElement message("ems");
    message.attribute("type", type).attribute("senderId", std::uint64_t(room.users.own.userId));
    return message;
}

bool Rollcall::Call(std::int32_t seconds)
{
    const std::uint32_t serverTime = room.GetServerTime();
    if (!room.IsJoined() || seconds < 0 || lastEnd >= serverTime)
        return false;
    XmlElement call = Message("rollCall2");
    call.attribute("senderName", room.users.own.name).attribute("timeout", seconds).attribute("time", timeOfDay());
    UC_LOG(Info, "RoomImpl::Rollcall(): timeout=" << seconds << " this=" << this);
    if (!room.SendToAll(DATA_XML, call.print()))
        return false;
    lastEnd = serverTime + std::uint32_t(seconds) * 1000 + pauseMs;
    room.GetMeeting().SetUserDataValue(endTimeKey, *lastEnd);
    startTime = timeOfDay();
    endTime = startTime + std::uint32_t(seconds);
    table.clear();
    for (const UserId id : room.users.GetIds())
        if (const UserInfo &user = *room.users.Find(id); !user.HasRole(ROLE_STAFF))
            table[id] = {user.name};
    return true;
}

void Rollcall::OnCall(UserId by, std::int32_t seconds)
{
    if (!room.users.own.HasRole(ROLE_ATTENDEE))
        return;
    caller = by;
    m_rollcallTimer.Schedule(std::chrono::seconds(std::max(seconds, 0)), 1,
                             [this] { SetStatus(STATUS_ROLLCALL_MISSED); });
    SetStatus(STATUS_ROLLCALL_REQUESTED);
    room.sinks.Tell(&IRoomEvent::OnRollcall, seconds);
}

bool Rollcall::Answer()
{
    m_rollcallTimer.Cancel();
    SetStatus(STATUS_ROLLCALL_ANSWERED);
    return room.SendToUser(caller, DATA_XML, Message("rollCall2Ack").attribute("time", timeOfDay()).print());
}

void Rollcall::OnAnswer(UserId user)
{
    if (const auto found = table.find(user); found != table.end())
        found->second.hasAnswered = true;
    room.sinks.Tell(&IRoomEvent::OnRollcallAck, user);
}

bool Rollcall::SaveResult()
{
    UC_LOG(Info, "RoomImpl::SaveRollcallResult this=" << this);
    XmlElement result("rollcall");
    result.attribute("siteid", std::int32_t(room.config.m_llOwnerSiteID)).attribute("confid", room.config.m_strConfID);
    result.attribute("starttime", std::int32_t(startTime)).attribute("endtime", std::int32_t(endTime));
    for (const auto &[id, entry] : table)
        result.child(XmlElement("user")
                         .attribute("id", std::uint64_t(id))
                         .attribute("status", int(entry.hasAnswered))
                         .text(entry.name));
    if (!room.SendToAll(DATA_CODED, ModulePdu::Encode(RoomRollcallResultPdu{result.printDeclared()})))
        return false;
    table.clear();
    return true;
}

void Rollcall::Reset()
{
    m_rollcallTimer.Cancel();
    table.clear();
    lastEnd.reset();
    caller = 0;
}
