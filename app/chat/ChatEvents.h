#pragma once

#include "messaging/base/CPError.h"
#include "messaging/group/GroupEvents.h"

#include <QObject>

#include <memory>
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
    void tellOfMembership(const QString &title, const QString &message);

    std::unique_ptr<QObject> notice;
};
