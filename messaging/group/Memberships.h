#pragma once

#include "messaging/base/Clock.h"
#include "messaging/base/Lanes.h"
#include "messaging/group/MyGroups.h"
#include "messaging/group/XMPPMUC.h"

/// What others do about the account's groups: invitations, applications and their answers, removals, and messages of a
/// group that it does not know yet. Much of it takes requests, so each group has a lane on a worker, in which its
/// events and the messages between them keep their order.
class Memberships
{
public:
    Memberships(CPChatManager &chat, XMPPMUC &rooms, MyGroups &mine, GroupEvents &events);

    /// See ChatExtension.
    bool holdsBack(const QString &groupId, const std::function<void(bool isCertain)> &goOn);

private:
    void inLane(const QString &groupId, std::function<void()> work);
    void receive(const MembershipMessage &message);
    void acceptInvitationFromGroup(const QString &groupId, bool hasWaited);
    CPOutcome join(const CPGroupPtr &group, bool hasWaited);
    void didReceiveAcceptance(const MembershipMessage &message);
    void lose(const QString &groupId, CPGroupLeaveReason reason);
    bool lookUp(const QString &groupId, Clock::Duration arrived);

    CPChatManager &chat;
    XMPPMUC &rooms;
    MyGroups &mine;
    GroupEvents &events;
    Lanes lanes{*workerPool()};
    /// When the service was last asked about a group and answered.
    Shared<QHash<QString, Clock::Duration>> lookedUp;
};
