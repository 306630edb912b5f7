/*
 * Builds the three tabs, each with its own navigation stack, and keeps the dot on the message tab
 * current. Signals from several sources end in showUnread, which reads the settings afresh, so it
 * does not matter which comes first. AppDelegate uses openAtHome to put pages on the home stack.
 */
#include "app/shell/CustomViewController.h"

#include "app/chat/calls/Calls.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/UnReadBubbleView.h"
#include "app/session/Destinations.h"
#include "app/session/FriendRequests.h"
#include "app/session/Notifications.h"
#include "app/shell/SignedInToday.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"

CustomViewController::CustomViewController(QWidget *parent)
    : TabBarController(parent), unreadView_message(new UnReadBubbleView({.bubbleWidth = 7, .allowPan = false}, bar()))
{
    setTabs({{new NavigationController(destinations::home()), "tb_index", "tb_index_pressed", "首页"},
             {new NavigationController(destinations::messages()), "tb_message", "tb_message_pressed", "消息"},
             {new NavigationController(destinations::me()), "tb_user", "tb_user_pressed", "我的"}});
    // Scales with the width: at 320 the dot starts at 167, just right of the middle, and at 640 at
    // 334. It is given as a function because the width may change later.
    place(unreadView_message, [this] { return QRect(width() * 167 / 320, 5, 7, 7); });
    // The signals below tell of changes, so what is already stored is shown here.
    showUnread();

    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::red_news, this, &CustomViewController::showUnread);
    connect(&notifications, &Notifications::applycountIsEmpty, this, &CustomViewController::showUnread);
    connect(&notifications, &Notifications::MessagesCountChanged, this, &CustomViewController::showUnread);
    connect(&FriendRequests::shared(), &FriendRequests::changed, this, &CustomViewController::showUnread);
    connect(&notifications, &Notifications::customAlertView, this,
            [this] { Window::key()->addOverlay(new SignedInToday, this); });
    new Calls(this);
}

void CustomViewController::openAtHome(ViewController *page)
{
    select(0);
    // Set before the push, so that the stack finds it when the page comes in.
    page->setHidesTabBar(true);
    static_cast<NavigationController *>(screen(0))->push(page);
}

void CustomViewController::showUnread()
{
    unreadView_message->setVisible(settings().boolean(keys::addFriend)
                                   || settings().integer(keys::unreadMessagesCount) > 0);
    unreadView_message->raise();
}
