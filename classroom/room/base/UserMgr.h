#pragma once

#include "classroom/room/base/PrvgStrategy.h"
#include "classroom/room/base/UserInfo.h"

#include <map>

struct CUserInfo;

/// The roster. A record stays at its address until its user leaves; the own one for good.
class UserMgr
{
public:
    explicit UserMgr(PrvgStrategy &strategy) : strategy(strategy) {}

    UserInfo &AddOrUpdate(const CUserInfo &user);
    /// Null for a user who is not in the room. What he writes of himself gives him no rights.
    UserInfo *Update(const CUserInfo &user);
    void Remove(UserId id);
    [[nodiscard]] UserInfo *Find(UserId id);
    /// False for a user who is not in the room.
    [[nodiscard]] bool HasRole(UserId id, std::int32_t anyOf);
    /// In rising order.
    [[nodiscard]] std::vector<UserId> GetIds() const;
    void SetMyPriviledge(std::uint64_t bits) { own.privilege = std::int64_t(bits); }

    UserInfo own;

private:
    PrvgStrategy &strategy;
    std::map<UserId, UserInfo> others;
    bool isOwnListed = false;
};
