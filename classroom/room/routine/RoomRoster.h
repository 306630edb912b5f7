#pragma once

#include "classroom/room/base/RoomBase.h"

#include <set>

/// Keeps the room's users as the conference tells of them, and tells the application and the modules.
class RoomRoster
{
public:
    explicit RoomRoster(RoomBase &room) : room(room) {}

    /// Adds to what he has. False for a user who is not in the room.
    bool GrantRole(UserId id, UserRole role);
    /// Only the own record can be changed.
    bool UpdateUserInfo(UserId id, const std::string &name, const std::string &extraData);

    void OnRoster(const std::vector<RosterUpdate> &updates);
    void OnUserRole(UserId id, std::uint8_t role);
    void OnUserPriviledge(UserId id, std::int64_t bits) { Change(id, &UserInfo::privilege, bits, UPDATE_PRIVILEGE); }
    void OnOrder(UserId id, std::int64_t order) { Change(id, &UserInfo::order, order, UPDATE_ORDER); }
    void OnStatus(UserId id, std::uint32_t status);

    /// Nobody tells of those who leave while we are away: after a rejoin they are the ones that the roster leaves out.
    void OnJoin();
    void JoinRoomFinished();
    void Reset();

private:
    void Add(UserInfo user);
    void Remove(UserId id);
    template <class Value>
    void Change(UserId id, Value UserInfo::*field, Value value, UserUpdate what)
    {
        if (UserInfo *const user = room.users.Find(id)) {
            user->*field = value;
            room.sinks.Tell(&IRoomEvent::OnUserUpdate, UserInfo(*user), what);
        }
    }

    RoomBase &room;
    std::set<UserId> unconfirmed;
};
