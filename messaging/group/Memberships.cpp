#include "messaging/group/Memberships.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/group/CPGroupInternal.h"
#include "messaging/group/MembershipGate.h"

namespace {

QString account() { return CPConfigManager::shareManager().loginAccount(); }

}

Memberships::Memberships(CPChatManager &chat, XMPPMUC &rooms, MyGroups &mine, GroupEvents &events)
    : chat(chat), rooms(rooms), mine(mine), events(events)
{
    // By way of the queue, on which the messages of groups take their turns too.
    const auto received = [this](const MembershipMessage &message) {
        this->chat.queue.async([=, this, session = this->chat.session()] {
            if (!session.stop_requested())
                inLane(message.groupId, [=, this] { receive(message); });
        });
    };
    QObject::connect(&rooms, &XMPPMUC::didReceiveMembershipMessage, &events, received, Qt::DirectConnection);
}

void Memberships::inLane(const QString &groupId, std::function<void()> work)
{
    lanes.run(groupId, [work, session = chat.session()] {
        if (!session.stop_requested())
            work();
    });
}

bool Memberships::holdsBack(const QString &groupId, const std::function<void(bool isCertain)> &goOn)
{
    if (!isValidGroupId(groupId) || (!lanes.isBusy(groupId) && mine.loginGroupById(groupId)))
        return false;
    inLane(groupId, [=, this, arrived = Clock::now()] {
        const bool isCertain = lookUp(groupId, arrived);
        chat.queue.sync([&] { goOn(isCertain); });
    });
    return true;
}

// The account may have joined on another device. False when the service did not say.
bool Memberships::lookUp(const QString &groupId, Clock::Duration arrived)
{
    const CPGroupPtr group = CPGroup::groupWithId(groupId);
    // Thousands of messages may have waited, and the first answer tells of all that had come when it was asked for.
    if (mine.loginGroupById(groupId) || lookedUp().value(groupId) > arrived)
        return true;
    const Clock::Duration asked = Clock::now();
    const CPOutcome error = CPGroupInternal(rooms, group).fetchGroupInfoWithOccupants(true);
    if (!error && group->occupants().contains(account()))
        mine.keep(group);
    const bool isCertain = !error || isNoGroup(error);
    if (isCertain)
        lookedUp.change([&](auto &all) { all[groupId] = asked; });
    return isCertain;
}

void Memberships::receive(const MembershipMessage &message)
{
    const std::stop_token session = chat.session();
    const bool isMember = bool(mine.loginGroupById(message.groupId));
    if (!MembershipGate::admits(rooms, message, isMember) || session.stop_requested())
        return;
    const auto &[kind, groupId, username, groupname, reason, error, hasWaited] = message;
    switch (kind) {
    case MembershipMessage::Invitation:
        if (!chat.options.isAutoAcceptGroupInvitation())
            emitLater(&events, &GroupEvents::didReceiveGroupInvitationFrom, groupId, username, reason, error);
        else if (!error)
            acceptInvitationFromGroup(groupId, hasWaited);
        return;
    case MembershipMessage::InvitationDecline:
        return emitLater(&events, &GroupEvents::didReceiveGroupRejectFrom, groupId, username, reason, error);
    case MembershipMessage::Application:
        return emitLater(&events, &GroupEvents::didReceiveApplyToJoinGroup, groupId, groupname, username, reason,
                         error);
    case MembershipMessage::Rejection:
        return emitLater(&events, &GroupEvents::didReceiveRejectApplyToJoinGroupFrom, username, groupname, reason,
                         error);
    case MembershipMessage::Acceptance: return didReceiveAcceptance(message);
    case MembershipMessage::Kick:
    case MembershipMessage::Removal: return lose(groupId, CPGroupLeaveReason::BeRemoved);
    case MembershipMessage::Destruction: return lose(groupId, CPGroupLeaveReason::Destroyed);
    case MembershipMessage::ChatroomInvitation: return;
    }
}

// One that waited at the server comes while the login is still under way, so the login is not asked for.
void Memberships::acceptInvitationFromGroup(const QString &groupId, bool hasWaited)
{
    const std::stop_token session = chat.session();
    const CPGroupPtr group = CPGroup::groupWithId(groupId);
    const CPOutcome error = join(group, hasWaited);
    if (error)
        qCWarning(chirpa, "%s -- failed to accept invitation, error : %lli.", qPrintable(groupId), error->errorCode);
    if (!session.stop_requested())
        emitLater(&events, &GroupEvents::didAcceptInvitationFromGroup, CPGroupResult{group, error});
}

CPOutcome Memberships::join(const CPGroupPtr &group, bool hasWaited)
{
    CPGroupInternal internal(rooms, group);
    if (const CPOutcome error = internal.fetchGroupInfoWithOccupants(true))
        return error;
    // Who was removed again meanwhile would be let in anew by an open group.
    if (hasWaited && !group->members().contains(account()))
        return errors::InsufficientPrivilege;
    const CPOutcome error = internal.joinWithNick();
    // Who is invited or accepted is a member; only the room's refusal says otherwise.
    if (!error || asking::isUnanswered(error)) {
        mine.keep(group);
        mine.announce();
    } else if (error->errorCode != errors::TooManyOperationsCancelled.code) {
        mine.removeConversation(group->groupId);
    }
    return error;
}

void Memberships::didReceiveAcceptance(const MembershipMessage &message)
{
    const std::stop_token session = chat.session();
    const CPOutcome error = join(CPGroup::groupWithId(message.groupId), message.hasWaited);
    if (!session.stop_requested())
        emitLater(&events, &GroupEvents::didReceiveAcceptApplyToJoinGroup, message.groupId, message.groupname, error);
}

void Memberships::lose(const QString &groupId, CPGroupLeaveReason reason)
{
    const CPGroupPtr group = CPGroup::groupWithId(groupId);
    // The end of a group that the account is destroying is told by that operation.
    const bool isOwnDoing =
        reason == CPGroupLeaveReason::Destroyed && group->isDestroyingOrLeavingGroup && group->owner() == account();
    if (!isOwnDoing && mine.remove(group))
        emitLater(&events, &GroupEvents::didLeaveGroup, CPGroupResult{group}, reason);
}
