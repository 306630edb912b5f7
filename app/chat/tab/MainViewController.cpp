/*
 * Keeps the message tab in step with what happens outside it. A switch in the title embeds the
 * conversation list or the contacts. Signals connected in the constructor lead to two ways of
 * rewriting the navigation stack: a tapped notification brings its chat to the top, and a friend
 * who is gone has their chat taken off. Both edit a copy of the stack and hand it back in one
 * piece.
 */
#include "app/chat/tab/MainViewController.h"

#include "app/chat/screen/ChatViewController.h"
#include "app/chat/tab/ChatListViewController.h"
#include "app/chat/tab/MessageAlerts.h"
#include "app/session/ChatOpening.h"
#include "app/session/Destinations.h"
#include "app/session/FriendRequests.h"
#include "app/session/People.h"
#include "app/session/SchoolPrompt.h"
#include "app/session/Session.h"
#include "messaging/Chirpa.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Badge.h"
#include "platform/ui/controls/SegmentedControl.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/TabBarController.h"

namespace {

constexpr int messageTab = 1;

bool isChatWith(const ViewController *screen, const QList<ConversationId> &chatters)
{
    // The cast gives null for any screen that is no chat, so such a screen matches nothing.
    const auto *chat = dynamic_cast<const ChatViewController *>(screen);
    return chat && chatters.contains(chat->conversationId());
}

}

MainViewController::MainViewController() : chatListVC(new ChatListViewController(this))
{
    connect(new MessageAlerts(this), &MessageAlerts::didReceiveLocalNotification, this,
            &MainViewController::didReceiveLocalNotification);
    const CPBuddyManager *contacts = &Chirpa::sharedInstance().contacts;
    connect(contacts, &CPBuddyManager::didRemovedByBuddy, this,
            [this](const QString &username) { removeBuddies({username}); });
    // The signal tells of additions as well as removals; on an addition the list stays empty, and
    // removeBuddies returns at once.
    connect(contacts, &CPBuddyManager::didUpdateBuddyList, this,
            [this](const QList<CPBuddy> &, const QList<CPBuddy> &changed, bool isAdd) {
                QStringList gone;
                for (const CPBuddy &buddy : changed)
                    if (!isAdd && !buddy.username.isEmpty())
                        gone.append(buddy.username);
                removeBuddies(gone);
            });
}

void MainViewController::viewDidLoad()
{
    setTitleView(makeTitleView());
    showSegment(0);
    ChatViewController::prepare();
}

void MainViewController::viewWillAppear()
{
    // Without the isPresenting test, a return to this screen could lay a second login over
    // whatever is already presented.
    if (session::isSignedIn())
        SchoolPrompt::showWhenNeeded(*this);
    else if (!isPresenting())
        present(destinations::login());
}

// The switch, with room at its corner for the number of requests that wait among the contacts.
QWidget *MainViewController::makeTitleView()
{
    auto *view = new QWidget(this);
    segment = new SegmentedControl({"新消息", "通讯录"}, view);
    connect(segment, &SegmentedControl::changed, this, &MainViewController::showSegment);
    auto *requests = new Badge(view);
    place(segment, [=] {
        // Multiplying first matters in whole numbers: a screen 320 wide gives 150 and one 375 wide
        // gives 175, while 150 / 320 alone would be 0. The badge is moved in the same callback, so
        // it follows the corner of the switch.
        QRect frame(0, 0, screenSize().width() * 150 / 320, 30);
        frame.moveCenter(view->rect().center());
        requests->moveCentre(frame.topRight() + QPoint(-1, 3));
        return frame;
    });
    const auto count = [requests] { requests->setCount(FriendRequests::shared().untreatedCount()); };
    connect(&FriendRequests::shared(), &FriendRequests::changed, requests, count);
    // The signal tells of later changes, so the number that stands now is fetched once by hand.
    count();
    return view;
}

void MainViewController::showSegment(int index)
{
    // Any index but 0 means the contacts. They are made once and kept, so switching back and forth
    // shows the same screen.
    if (index != 0 && !contactsVC) {
        contactsVC = destinations::contacts();
        contactsVC->setParent(this);
    }
    ViewController *child = index == 0 ? chatListVC : contactsVC;
    place(child, [this] { return rect(); });
    embed(child);
    const auto addFriendAction = [this] {
        ViewController *screen = destinations::addFriend();
        screen->setHidesTabBar(true);
        navigation()->push(screen);
    };
    // The empty item takes the add button away again when the conversations return.
    setRightItem(index == 0 ? BarItem() : BarItem{.picture = "msg_addfriend", .tapped = addFriendAction});
}

void MainViewController::didReceiveLocalNotification(const QString &chatter, CPMessageType type)
{
    tabs()->select(messageTab);
    QList<ViewController *> stack = navigation()->screens();
    if (auto *top = dynamic_cast<ChatViewController *>(stack.last()))
        top->hideImagePicker();
    const auto isIt = [&](const ViewController *screen) { return isChatWith(screen, {{chatter, type}}); };
    // A notification about no message, such as a friend request, leads to the root of the tab.
    if (chatter.isEmpty()) {
        stack.resize(1);
    } else if (std::ranges::any_of(stack, isIt)) {
        // With the list, chat A and a screen above it, a tap for A leaves the list and chat A. The
        // loop ends because any_of has found a match.
        while (!isIt(stack.last()))
            stack.removeLast();
    } else if (Conversations::sharedInstance().conversationForChatter({chatter.toLower(), type})) {
        // It takes the place of the chat that was opened last, and the list below that stays.
        while (stack.size() > 1)
            if (dynamic_cast<ChatViewController *>(stack.takeLast()))
                break;
        // With the list, chat B and a screen above it, both upper screens are gone by now and chat
        // A lies on the list.
        stack.append(destinations::chat({.chatter = chatter, .conversationType = type}));
    } else { // as with a group that was dissolved
        hints::showText(text("conversation.gone"));
    }
    navigation()->setScreens(stack, false);
}

void MainViewController::removeBuddies(const QStringList &usernames)
{
    if (usernames.isEmpty())
        return;
    hints::showText(text("delete") + ' ' + People::shared().nameOf(usernames.first()));
    QList<ConversationId> chats;
    // The ids are lower-cased here, as for the lookup in didReceiveLocalNotification.
    for (const QString &name : usernames)
        chats.append(name.toLower());
    QList<ViewController *> stack = navigation()->screens();
    if (stack.removeIf([&](const ViewController *screen) { return isChatWith(screen, chats); }) > 0)
        navigation()->setScreens(stack);
    // The chats have left the stack before their conversations are deleted, and the list is read
    // again when the deletion is done.
    inBackground([chats] { return Conversations::sharedInstance().removeConversationsByChatters(chats, true, true); },
                 this, [this](int) { chatListVC->refreshDataSource(); });
}
