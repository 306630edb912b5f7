#pragma once

#include "messaging/base/CPError.h"
#include "messaging/group/GroupEvents.h"
#include "platform/ui/screens/Alert.h"

#include <QObject>

#include <optional>

/// Starts the messaging engine with the client's settings, and tells the student and the screens what it reports.
class ChatEvents : public QObject
{
    Q_OBJECT

public:
    ChatEvents();

    /// Registers with the public messaging servers, or with those that the settings name.
    void start();

private:
    void followAccount();
    void followContacts();
    void followGroups();
    void followUnreadCount();
    void didLeaveGroup(const CPGroupResult &group, CPGroupLeaveReason reason);
    void didAcceptInvitationFromGroup(const CPGroupResult &group);
    void didReceiveRejectApplyToJoinGroup(const QString &groupname, const QString &reason);
    void didReceiveApplyToJoinGroup(const QString &groupId, const QString &groupname, const QString &username,
                                    const QString &reason, const std::optional<CPError> &error);
    void didUnreadMessagesCountChanged();

    LatestAlert membership; // anybody can found groups, and take the student in and put them out
};
