#pragma once

#include "messaging/base/Shared.h"

#include <QMap>
#include <QStringList>

#include <atomic>
#include <memory>
#include <optional>

/// Who may join a group, and who may let others in.
enum class CPGroupStyle { OwnerInvites, MembersInvite, ApprovalJoin, FreeJoin, Anonymous };

struct CPGroupStyleSetting {
    CPGroupStyle groupStyle = CPGroupStyle::OwnerInvites;
    /// The largest number of members, owner included.
    qint64 groupMaxUsersCount = 200;

    bool isPublic() const { return groupStyle > CPGroupStyle::MembersInvite; }

    /// Keeps the number of members within what the service allows.
    void setgroupMaxUsersCount(qint64 count) { groupMaxUsersCount = std::clamp<qint64>(count, 3, 500); }
};

/// The members of an anonymous group: their nicknames by user name.
using CPGroupOccupantMap = QMap<QString, QString>;

/// In the form that the store keeps. What is no array of occupants with user names holds none.
QString occupantMapToJSONString(const CPGroupOccupantMap &occupants);
CPGroupOccupantMap occupantMapWithJSONString(const QString &json);

/// A group id is part of addresses: it holds no space, tab, "@", "#" or "_", and is one plain component of a path.
[[nodiscard]] bool isValidGroupId(const QString &id);

struct CPGroupOccupant {
    QString username;
    QString nickname;
};

/// What is known of a group or chat room.
struct CPGroupInfo {
    QString groupSubject;
    QString groupDescription;
    /// Has room for nobody until it is known.
    CPGroupStyleSetting groupSetting{.groupMaxUsersCount = 0};
    QString owner;
    /// They have no powers: these are the members who have silenced the group.
    QStringList admins;
    QStringList members;
    QStringList bans;
    CPGroupOccupantMap occupants;
    qint64 groupOccupantsCount = 0;
    qint64 groupOnlineOccupantsCount = 0;
    /// The signed-in account has silenced it.
    bool isShieldGroup = false;
    bool hasFetchedMembers = false;
};

/// One group or chat room. While anybody holds it, everybody who asks for its id holds the same object.
class CPGroup
{
public:
    /// Null for an id that no group can have.
    static std::shared_ptr<CPGroup> groupWithId(const QString &id);

    /// From now on every id gets a new object: what one account knows of a group is not for the next.
    static void forgetAll();

    QString groupSubject() const { return info().groupSubject; }
    QString groupDescription() const { return info().groupDescription; }
    CPGroupStyleSetting groupSetting() const { return info().groupSetting; }
    bool isPublic() const { return groupSetting().isPublic(); }
    qint64 groupOccupantsCount() const { return info().groupOccupantsCount; }
    qint64 groupOnlineOccupantsCount() const { return info().groupOnlineOccupantsCount; }
    /// Whether the signed-in account has silenced it.
    bool isBlocked() const;

    QString owner() const { return info().owner; }
    QStringList admins() const { return info().admins; }
    /// All but the owner.
    QStringList members() const;
    /// All, the owner first; nobody while the owner is not known.
    QStringList occupants() const;
    /// Only the owner sees them.
    QStringList bans() const;
    std::optional<CPGroupOccupant> occupantWithUsername(const QString &username) const;

    const QString groupId;
    Shared<CPGroupInfo> info;
    std::atomic<bool> isDestroyingOrLeavingGroup = false;
    /// Changes of its name and description that are under way, or have got no answer.
    std::atomic<int> unansweredChanges = 0;

private:
    explicit CPGroup(const QString &id) : groupId(id) {}
};

using CPGroupPtr = std::shared_ptr<CPGroup>;
