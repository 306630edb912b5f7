/*
 * Turns the events of the messaging engine into sounds, notifications, hints and alerts. The
 * constructor connects three groups of signals: messages, people and the account. An incoming
 * message ends in a sound while the application is active, or else in notify, which shows a
 * notification and withdraws it once it is stale. Sounds from the different sources share one
 * deadline, and quiet time silences both sounds and notifications.
 */
#include "app/chat/tab/MessageAlerts.h"

#include "app/chat/tab/ConversationSummary.h"
#include "app/chat/voice/CPCDDeviceManager.h"
#include "app/common/VUDFileHelper.h"
#include "app/session/Application.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "app/session/Undisturbed.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/device/Notification.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"

namespace {

constexpr std::chrono::seconds betweenSounds(3);

Chirpa &engine() { return Chirpa::sharedInstance(); }

// Reads the stored count instead of taking an argument, so that any signal can trigger it,
// whatever the signal carries.
void setupUnreadMessageCount() { setBadgeNumber(int(settings().integer(keys::unreadMessagesCount))); }

QString notificationBody(const CPMessage &message)
{
    const CPMessageBodies bodies = message.messageBodies();
    // Unless the push options ask for a summary, the text gives away neither the sender nor the
    // content.
    if (engine().pushManager.pushNotificationOptions().displayStyle
        != CPPushNotificationOptions::DisplayStyle::MessageSummary)
        return text("receiveMessage");
    QString title = ConversationSummary::nameOf(message.conversationChatter(), message.messageType());
    // When Ann writes to a group named Chess, the title becomes "Ann(Chess)"; where the name is
    // just the group's id, the id stands alone. Both values go into one arg call, so a "%2" within
    // a name is not taken for a place to fill.
    if (message.isGroup() && title != message.conversationChatter())
        title = QString("%1(%2)").arg(People::shared().nameOf(People::authorOf(message)), title);
    // For a file or a command lineOf is empty, and the text ends at the colon.
    return title + ':' + (bodies.isEmpty() ? QString() : ConversationSummary::lineOf(bodies.first()));
}

void showRefusal(const QString &name) { ShowAlertMessage(text("friend.beRefusedToAdd").arg(name)); }

}

MessageAlerts::MessageAlerts(QObject *parent) : QObject(parent)
{
    followMessages();
    followPeople();
    followAccount();
}

void MessageAlerts::followMessages()
{
    const CPChatManager *chat = &engine().chatManager;
    connect(chat, &ChatCore::didReceiveMessage, this, &MessageAlerts::didReceiveMessage);
    connect(chat, &ChatCore::didReceiveCmdMessage, this, [] { hints::showText(text("receiveCmd")); });
    // The badge is set anew when the count changes and also when the student does, as the number
    // shown belonged to the one before.
    connect(&Notifications::instance(), &Notifications::MessagesCountChanged, this, &setupUnreadMessageCount);
    connect(&Notifications::instance(), &Notifications::studentChanged, this, &setupUnreadMessageCount);
}

void MessageAlerts::followPeople()
{
    connect(&engine().contacts, &CPBuddyManager::didReceiveBuddyRequest, this, [this](const QString &username) {
        // The sound comes at once, while the notification waits for the name. While the
        // application is active, the sound is all there is.
        playSoundAndVibration();
        if (!Application::instance().isActive())
            People::shared().withNameOf(username, {this, [this](const QString &name) {
                                                       notify(text("friend.somebodyAddWithName").arg(name));
                                                   }});
    });
    connect(&engine().contacts, &CPBuddyManager::didRejectedByBuddy, this, [this](const QString &username) {
        People::shared().withNameOf(username, {this, showRefusal});
    });

    const GroupEvents *groups = &engine().groups;
    using Text = const QString &;
    connect(groups, &GroupEvents::didReceiveGroupInvitationFrom, this,
            [this](Text, Text, Text, const CPOutcome &error) {
                // An invitation or application that arrives with an error makes no sound.
                if (!error)
                    playSoundAndVibration();
            });
    connect(groups, &GroupEvents::didReceiveApplyToJoinGroup, this,
            [this](Text, Text, Text, Text, const CPOutcome &error) {
                if (!error)
                    playSoundAndVibration();
            });
    connect(groups, &GroupEvents::didReceiveGroupRejectFrom, this,
            [this](Text, Text invitee, Text, const CPOutcome &error) {
                if (!error)
                    People::shared().withNameOf(invitee, {this, showRefusal});
            });
    connect(groups, &GroupEvents::didReceiveAcceptApplyToJoinGroup, this, [](Text, Text name, const CPOutcome &error) {
        hints::showText(text(error ? "group.agreedNotJoined" : "group.agreedAndJoined").arg(name));
    });
    connect(&engine().chatrooms, &CPChatroomManager::didReceiveChatroomInvitationFrom, this,
            [this](Text id, Text inviter) {
                // The lambda holds its own copy of the id, because the name may arrive after the
                // signal's arguments are gone.
                const auto tell = [id](Text name) { hints::showText(text("chatroom.somebodyInvite").arg(name, id)); };
                People::shared().withNameOf(inviter, {this, tell});
            });
}

void MessageAlerts::followAccount()
{
    const CPChatManager *chat = &engine().chatManager;
    // Both signals get the same treatment: listeners first hear that the login is lost, then a
    // student who is still signed in enters messaging again.
    for (const auto event : {&ChatCore::didServersChanged, &ChatCore::didAppkeyChanged})
        connect(chat, event, this, [] {
            emit Notifications::instance().loginStateChange(false);
            if (session::isSignedIn()) // and so wants the messages of the new servers
                session::enterMessaging();
        });
    connect(chat, &ChatCore::willAutoReconnect, this, [] { hints::showText(text("reconnection.ongoing")); });
    connect(chat, &ChatCore::didAutoReconnectFinishedWithError, this, [](const CPOutcome &error) {
        hints::showText(text(error ? "reconnection.fail" : "reconnection.success"));
    });
    connect(chat, &ChatCore::didRemovedFromServer, this, &MessageAlerts::didRemovedFromServer);
    connect(chat, &ChatCore::didLoginWithInfo, this, [this](const CPLoginResult &result) {
        // The number is the position in the buttons below: 0 signs out, while 1, the waiting, does
        // nothing.
        const auto chosen = [](int button, const QStringList &) {
            if (button == 0)
                session::signOut();
        };
        // A login that succeeds, perhaps on a later try, takes down the alert that an earlier
        // failure left.
        if (!result.error)
            return notSignedIn.close();
        // Nobody is asked to decide while signed out, or while another try is already running.
        if (!session::isSignedIn() || session::isTryingAgain())
            return;
        // Where the account itself is refused, another try helps nobody.
        const QString reason = session::messagingFailure(*result.error);
        // The reason is shown when it is the error's own description; any other gives way to the
        // text about trying again.
        const QString message = reason == result.error->description ? reason : text("reconnection.retry");
        // It comes unasked: Enter and Escape may have been meant for what lies below, and sign nobody out.
        notSignedIn.show({.title = text("prompt"),
                          .message = message,
                          .buttons = {text("logout"), text("reconnection.wait")},
                          .chosen = chosen,
                          .mayBeLeft = true});
    });
}

void MessageAlerts::didReceiveMessage(const CPMessagePtr &message)
{
    // Messages are dropped here when messaging is not this session's own, and so are those of
    // groups whose notifications the student has turned off.
    if (!session::ownsMessaging()
        || (message->messageType() == CPMessageType::GroupChat
            && engine().pushManager.ignoredGroupIds().contains(message->conversationChatter())))
        return;
    if (Application::instance().isActive())
        return playSoundAndVibration();
    // The name handed over goes unused, since notificationBody looks names up itself; the call
    // serves to wait for it. The message may have been read during that wait, so isRead is tested
    // inside.
    const auto tell = [=, this](const QString &) {
        if (!message->isRead())
            notify(notificationBody(*message), message);
    };
    People::shared().withNameOf(People::authorOf(*message), {this, tell});
}

void MessageAlerts::didRemovedFromServer()
{
    if (session::isMessagingOfAnother())
        return;
    // The alert waits for the answer, so it appears after messaging has been left, whatever the
    // outcome.
    session::leaveMessaging(
        false,
        {this, [](const CPOutcome &) {
             Alert{.title = text("prompt"), .message = text("loginUserRemoveFromServer"), .isUnasked = true}.show();
         }});
}

void MessageAlerts::playSoundAndVibration()
{
    // After a sound at 0 s, a message at 2 s is silent and one at 3 s is heard. A silent one does
    // not lengthen the pause, so a steady stream still sounds every few seconds. A new deadline
    // has already expired, which lets the first sound through.
    if (!silence.hasExpired() || undisturbed::isQuietTime())
        return;
    silence.setRemainingTime(betweenSounds);
    CPCDDeviceManager::sharedInstance().playNewMessageSound();
}

void MessageAlerts::notify(const QString &body, const CPMessagePtr &message)
{
    // In quiet time the badge still follows the count, though nothing is shown.
    if (undisturbed::isQuietTime())
        return setupUnreadMessageCount();
    // The notification may outlive this object, so the tap goes through a guarded pointer. Without
    // a message it sends an empty chatter, which brings the message tab back to its root.
    const auto tapped = [self = QPointer(this), message] {
        if (self)
            emit self->didReceiveLocalNotification(message ? message->conversationChatter() : QString(),
                                                   message ? message->messageType() : CPMessageType::Chat);
    };
    if (!message) {
        // No sound is made here, as the friend request that leads here has already asked for one.
        // With the notification as context, the connection ends when the notification does.
        const QObject *request = showNotification(body, tapped);
        connect(&Notifications::instance(), &Notifications::studentChanged, request, &QObject::deleteLater);
        return;
    }
    const auto [chatter, type] = message->conversationId();
    // The key joins type and chatter, so two messages of one conversation carry the same key,
    // while a person and a group with equal ids do not.
    QObject *shown = showNotification(body, tapped, {.about = QString("chat %1 %2").arg(int(type)).arg(chatter)});
    connect(this, &QObject::destroyed, shown, &QObject::deleteLater); // a sign-out makes new tabs
    // It would lie over the very chat that it tells of, lead to one that is hidden, or show the next student what this
    // one was told.
    const auto withdrawIfStale = [=] {
        if (message->isRead() || !session::ownsMessaging())
            shown->deleteLater();
    };
    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::MessagesCountChanged, shown, withdrawIfStale);
    connect(&notifications, &Notifications::studentChanged, shown, withdrawIfStale);
    connect(&notifications, &Notifications::loginStateChange, shown, withdrawIfStale);
    playSoundAndVibration(); // as a notification's own sound
    setupUnreadMessageCount();
}
