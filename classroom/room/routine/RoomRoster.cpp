/*
 * Applies what the conference tells of users to room.users, then tells the application through
 * room.sinks and, for some changes, the modules. The table is changed first, so a listener who
 * looks a user up finds the new state. After a rejoin, OnJoin marks the known users as
 * unconfirmed, Add takes each off that list as the roster names him, and JoinRoomFinished removes
 * whoever is left.
 */
#include "classroom/room/routine/RoomRoster.h"

#include "classroom/room/base/ModuleBase.h"

// Records go out as copies: whoever hears of one may begin another lesson, which empties the roster.

bool RoomRoster::GrantRole(UserId id, UserRole role)
{
    const UserInfo *const user = room.users.Find(id);
    // The call sends the whole set of roles, so the new bits are joined to the old: a user with 1
    // who is granted 4 is sent as 5. The local record is not touched here.
    return user && room.GetMeeting().SetUserRole(std::uint8_t(user->role | role), std::uint64_t(id)) == UC_OK;
}

bool RoomRoster::UpdateUserInfo(UserId id, const std::string &name, const std::string &extraData)
{
    const UserInfo *const user = room.users.Find(id);
    // One comparison turns away both other users and unknown ones, for whom Find gives null, so
    // user can be dereferenced below.
    if (user != &room.users.own)
        return false;
    const CUserInfo record{.m_dwUserID = std::uint64_t(id),
                           .role = std::uint8_t(user->role),
                           .privileges = std::uint64_t(user->privilege),
                           .status = room.GetMyStatus(),
                           .userType = std::uint32_t(user->userType),
                           .order = std::uint64_t(user->order),
                           .name = SanitiseName(name),
                           .userData = extraData};
    if (room.GetMeeting().UpdateRosterInfo(record) != UC_OK)
        return false;
    // Only after the meeting has taken the record. OnJoin builds the own record from m_myInfo, so
    // a rejoin begins with the new name and data.
    room.config.m_myInfo.name = record.name;
    room.config.m_myInfo.userData = extraData;
    return true;
}

void RoomRoster::OnRoster(const std::vector<RosterUpdate> &updates)
{
    UC_LOG(Info, "RoomImpl::OnRoster, dwNumber=" << updates.size() << " this=" << this);
    for (const auto &[action, user] : updates) {
        // Asked before each update, because telling of the one before may have made the
        // application leave; the rest of the batch is then dropped.
        if (!room.IsJoined())
            return;
        UC_LOG(Info, "RoomImpl::OnRoster " << action << " m_dwUserID = " << user.m_dwUserID << ",Role=" << user.role);
        // When Update gives null for a UT_MODIFY nobody is told, and an unknown action has no
        // effect.
        if (action == UT_ADD)
            Add(room.users.AddOrUpdate(user));
        else if (action == UT_REMOVE)
            Remove(UserId(user.m_dwUserID));
        else if (const UserInfo *const known = action == UT_MODIFY ? room.users.Update(user) : nullptr)
            room.sinks.Tell(&IRoomEvent::OnUserUpdate, UserInfo(*known), UPDATE_ROSTER);
    }
}

void RoomRoster::Add(UserInfo user)
{
    unconfirmed.erase(user.userId);
    // The meeting enters with the record that it had, and cannot send a status before it finds us in the roster.
    if (user.userId == room.users.own.userId && user.status != room.GetMyStatus())
        room.SetMyStatus(room.GetMyStatus());
    room.sinks.Tell(&IRoomEvent::OnUserJoin, user);
    room.ForEachModule([&](ModuleBase &module) { module.OnUserJoin(user); });
    if (user.status & STATUS_HAND_UP)
        room.sinks.Tell(&IRoomEvent::OnHandUp, user.userId, user.extraData);
}

// The id must stay a copy: JoinRoomFinished passes the first element of unconfirmed, which the
// first step here erases.
void RoomRoster::Remove(UserId id)
{
    unconfirmed.erase(id);
    room.users.Remove(id);
    room.ForEachModule([&](ModuleBase &module) { module.OnUserLeave(id); });
    room.sinks.Tell(&IRoomEvent::OnUserLeave, id);
}

void RoomRoster::OnUserRole(UserId id, std::uint8_t role)
{
    if (id == room.users.own.userId)
        room.config.m_myInfo.role = role;
    // The type is spelled out because role comes as 8 bits and the field has 32, so Value could
    // not be deduced from both.
    Change<std::int32_t>(id, &UserInfo::role, role, UPDATE_ROLE);
}

void RoomRoster::OnStatus(UserId id, std::uint32_t status)
{
    const UserInfo *const user = room.users.Find(id);
    if (!user)
        return;
    // The bits that differ. This, extraData and isOwn are taken before Change, which overwrites
    // the status and whose listeners may empty the roster and leave user dangling.
    const std::uint32_t changed = user->status ^ status;
    const std::string extraData = user->extraData;
    const bool isOwn = user == &room.users.own;
    if (isOwn) // what a rejoin begins with
        room.config.m_myInfo.status = status & (STATUS_HAND_UP | STATUS_CHAT_FORBIDDEN);
    Change(id, &UserInfo::status, status, UPDATE_STATUS);
    // A changed bit that is set now has just been raised, one that is clear now has just been
    // lowered. A hand that stays as it was tells nothing.
    if (changed & status & STATUS_HAND_UP)
        room.sinks.Tell(&IRoomEvent::OnHandUp, id, extraData);
    else if (changed & STATUS_HAND_UP)
        room.sinks.Tell(&IRoomEvent::OnHandDown, id);
    if (isOwn && changed & STATUS_CHAT_FORBIDDEN)
        room.ForEachModule([&](ModuleBase &module) { module.OnChatEnable(!(status & STATUS_CHAT_FORBIDDEN)); });
}

void RoomRoster::OnJoin()
{
    const std::vector<UserId> known = room.users.GetIds();
    unconfirmed = {known.begin(), known.end()};
    // The own user is entered from m_myInfo and needs no confirmation, so JoinRoomFinished does
    // not remove him.
    unconfirmed.erase(room.users.AddOrUpdate(room.config.m_myInfo).userId);
}

void RoomRoster::JoinRoomFinished()
{
    // Remove erases the id, which ends the loop. The first element is fetched afresh each round,
    // since a listener may call Reset and clear the set.
    while (!unconfirmed.empty())
        Remove(*unconfirmed.begin());
}

// Unlike Remove, this tells neither the application nor the modules.
void RoomRoster::Reset()
{
    unconfirmed.clear();
    for (const UserId id : room.users.GetIds())
        room.users.Remove(id);
}
