#pragma once

#include "messaging/base/Async.h"
#include "messaging/people/CPGroup.h"

using CPGroupResult = CPResult<CPGroupPtr>;
using CPGroupsResult = CPResult<QList<CPGroupPtr>>;
using CPNamesResult = CPResult<QStringList>;

enum class CPGroupLeaveReason { BeRemoved = 1, UserLeave, Destroyed };

/// What the application hears of groups: later, never inside the call that caused it, and on the listener's thread.
class GroupEvents : public QObject
{
    Q_OBJECT

signals:
    /// The groups that the account is in.
    void didUpdateGroupList(const CPGroupsResult &groups);
    void didLeaveGroup(const CPGroupResult &group, CPGroupLeaveReason reason);

    // What others did. An error tells that a message of the account's own has come back.
    /// Unless invitations are accepted by themselves; then the next one comes in its place.
    void didReceiveGroupInvitationFrom(const QString &groupId, const QString &inviter, const QString &message,
                                       const CPOutcome &error);
    void didAcceptInvitationFromGroup(const CPGroupResult &group);
    void didReceiveGroupRejectFrom(const QString &groupId, const QString &invitee, const QString &reason,
                                   const CPOutcome &error);
    void didReceiveApplyToJoinGroup(const QString &groupId, const QString &groupname, const QString &username,
                                    const QString &reason, const CPOutcome &error);
    void didReceiveRejectApplyToJoinGroupFrom(const QString &username, const QString &groupname, const QString &reason,
                                              const CPOutcome &error);
    void didReceiveAcceptApplyToJoinGroup(const QString &groupId, const QString &groupname, const CPOutcome &error);

    /// A question, unlike all the others: who answers it connects so that the asker waits, and writes the nickname.
    void nicknameForAccount(const QString &account, const CPGroupPtr &group, QString *nickname);

    // How the "async" operations end.
    void didCreateGroup(const CPGroupResult &group);
    void groupDidUpdateInfo(const CPGroupResult &group);
    void didAcceptApplyJoinGroup(const CPOutcome &error, const QString &groupId, const QString &groupname,
                                 const QString &applicant);
    void didFetchGroupInfo(const CPGroupResult &group);
    void didFetchGroupOccupantsList(const CPNamesResult &occupants);
    void didFetchGroupBans(const CPNamesResult &bans, const QString &groupId);
    void didFetchAllPublicGroups(const CPGroupsResult &groups);
    void didJoinPublicGroup(const CPGroupResult &group);
    void didApplyJoinPublicGroup(const CPGroupResult &group);
};
