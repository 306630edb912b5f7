/*
 * Keeps the roster, with the own record apart from the others. Full records enter through
 * AddOrUpdate, which also recomputes the own rights, while Update takes what a user says of
 * himself. Lookups join the two stores again and show the own record only while it is listed.
 */
#include "classroom/room/base/UserMgr.h"

#include "classroom/conference/units/Records.h"

namespace {

UserInfo RecordOf(const CUserInfo &user)
{
    return {UserId(user.m_dwUserID),
            user.name,
            user.role,
            std::int64_t(user.privileges),
            user.status,
            std::int32_t(user.userType),
            user.userData,
            std::int64_t(user.order)};
}

} // namespace

UserInfo &UserMgr::AddOrUpdate(const CUserInfo &user)
{
    if (UserId(user.m_dwUserID) != own.userId)
        return others.insert_or_assign(UserId(user.m_dwUserID), RecordOf(user)).first->second;
    own = RecordOf(user);
    isOwnListed = true;
    // RecordOf has just overwritten the privilege with the one that was sent. It is set from the
    // table here because UpdateMyRole stays silent when the role is unchanged.
    SetMyPriviledge(strategy.GetPriviledge(own.role));
    strategy.UpdateMyRole(own.role);
    return own;
}

UserInfo *UserMgr::Update(const CUserInfo &user)
{
    UserInfo *const record = Find(UserId(user.m_dwUserID));
    if (!record)
        return nullptr;
    // Role and privilege are carried over from the old record, so only the other fields can change
    // this way.
    const UserInfo before = *record;
    *record = RecordOf(user);
    record->role = before.role;
    record->privilege = before.privilege;
    return record;
}

void UserMgr::Remove(UserId id)
{
    // The own record keeps its contents and only stops being found and listed.
    if (id == own.userId)
        isOwnListed = false;
    others.erase(id);
}

UserInfo *UserMgr::Find(UserId id)
{
    if (id == own.userId)
        return isOwnListed ? &own : nullptr;
    const auto found = others.find(id);
    return found != others.end() ? &found->second : nullptr;
}

bool UserMgr::HasRole(UserId id, std::int32_t anyOf)
{
    const UserInfo *const user = Find(id);
    return user && user->HasRole(anyOf);
}

std::vector<UserId> UserMgr::GetIds() const
{
    std::vector<UserId> ids;
    for (const auto &[id, user] : others)
        ids.push_back(id);
    // The map gives its keys in order, and lower_bound keeps it so: 3 and 9 with the own 5 become
    // 3, 5, 9.
    if (isOwnListed)
        ids.insert(std::ranges::lower_bound(ids, own.userId), own.userId);
    return ids;
}
