#pragma once

#include "app/common/Listener.h"
#include "messaging/base/CPError.h"
#include "messaging/message/CPMessage.h"
#include "messaging/people/CPGroup.h"

#include <QObject>

#include <optional>

/// Who waits for the messaging engine, and what it then does; no error means that it worked.
using ChatCompletion = Listener<std::optional<CPError>>;

/// The chat side of the messaging engine, as far as signing in and the shell around the screens need it.
/// The account signs in at the messaging service and its store opens, but there is no link yet over which messages
/// come and go: isConnected() says so.
class ChatManager : public QObject
{
    Q_OBJECT

public:
    static ChatManager &sharedInstance();

    /// Also loads the account's conversations from its store.
    void asyncLoginWithUsername(const QString &username, const QString &password, const ChatCompletion &done);

    /// Error 1002 when nobody is signed in. Without a link no device is bound, so there is none to unbind.
    void asyncLogoffWithUnbindDeviceToken(bool unbind, const ChatCompletion &done);

    bool isLoggedIn() const;
    bool isConnected() const { return false; }

    void setIsAutoFetchBuddyList(bool on);
    void setIsAutoLoginEnabled(bool on);

    /// The account's groups; without a link, those that its store knows. While they are held here, every group that
    /// an event names comes with its subject.
    void asyncFetchMyGroupsList();
    QList<CPGroupPtr> groupList() const { return groups; }

signals:
    void didAutoLoginWithInfo(const std::optional<CPError> &error);
    void didLoginFromOtherDevice();
    void didBindDeviceWithError(const std::optional<CPError> &error);

    void didReceiveCmdMessage(const CPMessagePtr &message);
    void didReceiveOfflineCmdMessages(const QList<CPMessagePtr> &messages);

    /// Reasons: 1 the account was removed from the group, 3 the group is no more.
    void didLeaveGroup(const CPGroupPtr &group, int reason);
    void didAcceptInvitationFromGroup(const CPGroupPtr &group, const std::optional<CPError> &error);
    void didReceiveRejectApplyToJoinGroup(const QString &groupname, const QString &reason);
    void didReceiveApplyToJoinGroup(const QString &groupname, const QString &username, const QString &reason,
                                    const std::optional<CPError> &error);

private:
    using QObject::QObject;

    QList<CPGroupPtr> groups;
};
