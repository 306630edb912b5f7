#include "app/chat/ChatEvents.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/FriendRequests.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "messaging/Chirpa.h"
#include "platform/base/Background.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"

#include <QCoreApplication>

namespace {

constexpr char pushCertificate[] = "tovanijiaoyupush";

// The setting, which gets the value of the deployment when it has none yet.
QVariant setting(const char *key, const QVariant &otherwise)
{
    if (!settings().contains(key))
        settings().set(key, otherwise);
    return settings().value(key);
}

void tell(const QString &title, const QString &message)
{
    Alert{.title = text(title), .message = message, .isUnasked = true}.show();
}

}

ChatEvents::ChatEvents()
{
    followAccount();
    followContacts();
    followGroups();
    followUnreadCount();
    connect(qApp, &QCoreApplication::aboutToQuit, this, [] { Chirpa::sharedInstance().applicationWillTerminate(); });
    connect(&Notifications::instance(), &Notifications::insertCallMessage, this, [](const CPMessagePtr &record) {
        workerPool()->start([record] { Conversations::sharedInstance().insertMessageToDB(record, true); });
    });
}

void ChatEvents::followAccount()
{
    CPChatManager *chat = &Chirpa::sharedInstance().chatManager;
    chat->link.asked = relayed(&api(), std::function(session::answerWhetherToReturn));
    const auto showLoginIfFailed = [](const CPLoginResult &result) {
        if (result.error)
            emit Notifications::instance().loginStateChange(true);
    };
    connect(chat, &CPChatManager::willAutoLoginWithInfo, this, [=](const CPLoginResult &stored) {
        showLoginIfFailed(stored);
        if (!stored.error)
            workerPool()->start(session::loadMessagingData);
    });
    connect(chat, &CPChatManager::didAutoLoginWithInfo, this, [=](const CPLoginResult &result) {
        showLoginIfFailed(result);
        if (result.info)
            Chirpa::sharedInstance().groups.asyncFetchMyGroupsList();
    });
    connect(chat, &CPChatManager::didBindDeviceWithError, this, [](const std::optional<CPError> &error) {
        if (error)
            ShowAlertMessage(text("apns.failToBindDeviceToken"));
    });
}

void ChatEvents::followContacts()
{
    const CPBuddyManager *contacts = &Chirpa::sharedInstance().contacts;
    const auto loadFriends = [] { People::shared().load(); };
    connect(&Notifications::instance(), &Notifications::loadFriendListData, this, loadFriends);
    connect(contacts, &CPBuddyManager::didAcceptedByBuddy, this, loadFriends);
    connect(contacts, &CPBuddyManager::didAcceptBuddySucceed, this, loadFriends);
    connect(contacts, &CPBuddyManager::didRemovedByBuddy, this, [](const QString &username) {
        People::shared().remove(username);
        People::shared().load();
    });
    connect(contacts, &CPBuddyManager::didUpdateBuddyList, this,
            [](const QList<CPBuddy> &, const QList<CPBuddy> &changed, bool isAdd) {
                for (const CPBuddy &buddy : isAdd ? QList<CPBuddy>() : changed)
                    People::shared().remove(buddy.username);
                People::shared().load();
            });
    connect(contacts, &CPBuddyManager::didReceiveBuddyRequest, this, [] { FriendRequests::shared().loadSoon(); });
}

void ChatEvents::followGroups()
{
    const GroupEvents *groups = &Chirpa::sharedInstance().groups;
    connect(groups, &GroupEvents::didLeaveGroup, this, &ChatEvents::didLeaveGroup);
    connect(groups, &GroupEvents::didAcceptInvitationFromGroup, this, &ChatEvents::didAcceptInvitationFromGroup);
    connect(groups, &GroupEvents::didReceiveRejectApplyToJoinGroupFrom, this,
            [this](const QString &, const QString &groupname, const QString &reason, const CPOutcome &error) {
                if (!error)
                    didReceiveRejectApplyToJoinGroup(groupname, reason);
            });
    connect(groups, &GroupEvents::didReceiveApplyToJoinGroup, this, &ChatEvents::didReceiveApplyToJoinGroup);
}

void ChatEvents::followUnreadCount()
{
    const CPChatManager *chat = &Chirpa::sharedInstance().chatManager;
    connect(chat, &CPChatManager::didUnreadMessagesCountChanged, this, &ChatEvents::didUnreadMessagesCountChanged);
    // What was unread at the last sign-out comes with the list.
    connect(chat, &CPChatManager::didUpdateConversationList, this, &ChatEvents::didUnreadMessagesCountChanged);
}

void ChatEvents::start()
{
    const QString appKey = configuration::text("messagingAppKey");
    settings().set(keys::identifier_appkey, appKey);
    const bool isPrivate = setting(keys::identifier_enable, false).toBool();
    const QVariant imServer = setting(keys::identifier_imserver, configuration::text("CHIRPA_IM_ADDRESS"));
    const QVariant imPort = setting(keys::identifier_import, "443");
    const QVariant restServer = setting(keys::identifier_restserver, configuration::text("CHIRPA_API_ADDRESS"));
    settings().synchronize();

    const bool isLogShown = configuration::text("messagingLog") == "terminal";
    Chirpa &engine = Chirpa::sharedInstance();
    const auto error = isPrivate
        ? engine.registerPrivateServerWithParams({{"CHIRPA_APPKEY", appKey},
                                                  {"CHIRPA_APNSCERTNAME", pushCertificate},
                                                  {"CHIRPA_API_ADDRESS", restServer},
                                                  {"CHIRPA_IM_ADDRESS", imServer},
                                                  {"CHIRPA_IM_PORT", imPort},
                                                  {"CHIRPA_GROUP_DOMAIN", configuration::text("CHIRPA_GROUP_DOMAIN")},
                                                  {"CHIRPA_CHAT_DOMAIN", configuration::text("CHIRPA_CHAT_DOMAIN")}})
        : engine.registerSDKWithAppKey(appKey, pushCertificate, {{"CHIRPA_CONFIG_ENABLECONSOLELOGGER", isLogShown}});
    if (error)
        qWarning("Messaging does not start: %s", qPrintable(error->description));
    engine.chatManager.options.setIsAutoFetchBuddyList(true);
    engine.didFinishLaunchingWithOptions();
}

void ChatEvents::didLeaveGroup(const CPGroupResult &group, CPGroupLeaveReason reason)
{
    if (reason == CPGroupLeaveReason::BeRemoved)
        membership.show({.message = text("group.beKicked").arg(group.value->groupSubject())});
}

void ChatEvents::didAcceptInvitationFromGroup(const CPGroupResult &group)
{
    if (group.error)
        return;
    const QString subject = group.value->groupSubject();
    membership.show({.title = text("prompt"),
                     .message = text("group.agreedAndJoined").arg(subject.isEmpty() ? group.value->groupId : subject)});
}

void ChatEvents::didReceiveRejectApplyToJoinGroup(const QString &groupname, const QString &reason)
{
    tell("prompt", reason.isEmpty() ? text("group.beRefusedToJoin").arg(groupname) : reason);
}

void ChatEvents::didReceiveApplyToJoinGroup(const QString &groupId, const QString &groupname, const QString &username,
                                            const QString &reason, const std::optional<CPError> &error)
{
    if (groupId.isEmpty() || username.isEmpty())
        return;
    if (!error)
        return FriendRequests::shared().addNewApply(
            {.name = username, .User_code = username, .msg = reason, .groupId = groupId, .groupname = groupname});
    const auto tellFailure = [=](const QString &name) {
        const QString request = reason.isEmpty() ? text("group.applyJoin").arg(name, groupname)
                                                 : text("group.applyJoinWithName").arg(name, groupname, reason);
        tell("error", text("group.sendApplyFail").arg(request, error->description));
    };
    People::shared().withNameOf(username, {this, tellFailure});
}

void ChatEvents::didUnreadMessagesCountChanged()
{
    if (!session::ownsMessaging())
        return;
    qint64 count = 0;
    for (const CPConversationPtr &conversation : Conversations::sharedInstance().conversations())
        count += conversation->unreadMessagesCount();
    settings().set(keys::unreadMessagesCount, count);
    emit Notifications::instance().MessagesCountChanged();
}
