#include "messaging/group/MembershipGate.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/group/CPGroupInternal.h"
#include "messaging/store/DXDBManager.h"

namespace MembershipGate {
namespace {

AskedTable &asked() { return DXDBManager::sharedInstance().asked; }

// Nobody owns a group that there is not. Nothing when the service does not say.
std::optional<QString> ownerOf(XMPPMUC &rooms, const QString &groupId)
{
    const CPGroupPtr group = CPGroup::groupWithId(groupId);
    const CPOutcome error =
        group->owner().isEmpty() ? CPGroupInternal(rooms, group).fetchGroupInfoWithOccupants(false) : CPOutcome();
    if (isNoGroup(error))
        return QString();
    return group->owner().isEmpty() ? std::nullopt : std::optional(group->owner());
}

// Who has applied on another device is a member by the time that the owner says so.
bool hasLetIn(XMPPMUC &rooms, const QString &groupId, const QString &owner)
{
    const CPGroupPtr group = CPGroup::groupWithId(groupId);
    return !CPGroupInternal(rooms, group).fetchGroupInfoWithOccupants(true) && group->owner() == owner
        && group->members().contains(CPConfigManager::shareManager().loginAccount());
}

}

void willSend(MembershipMessage::Kind kind, const QString &groupId, const QString &username)
{
    asked().insertAsked(kind, groupId, username.toLower());
}

bool admits(XMPPMUC &rooms, const MembershipMessage &message, bool isMember)
{
    using enum MembershipMessage::Kind;
    const auto &[kind, groupId, username, groupname, reason, error, hasWaited] = message;
    const auto answers = [&](MembershipMessage::Kind said) {
        return asked().deleteAsked(said, groupId, username.toLower());
    };
    if (!isValidGroupId(groupId))
        return false;
    if (error)
        return answers(kind);
    switch (kind) {
    case Invitation:
    case ChatroomInvitation:
    case Removal:
    case Destruction: return true; // the group is the room that says it
    case InvitationDecline: return answers(Invitation);
    case Rejection: return answers(Application);
    case Acceptance: return answers(Application) || (!isMember && hasLetIn(rooms, groupId, username));
    // An application comes only once, so it is told also when the service cannot say who owns the group.
    case Application: {
        const QString account = CPConfigManager::shareManager().loginAccount();
        return ownerOf(rooms, groupId).value_or(account) == account;
    }
    case Kick: return ownerOf(rooms, groupId) == username;
    }
    return false;
}

}
