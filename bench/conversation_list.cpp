// The message tab with 1,000 conversations: from the tap to the painted list (aim: 50 ms) and a refresh, each against
// sorting the conversations alone; the longest frame of a fling, and while 100 messages come in a second (aim: 16 ms).

#include "bench/compare.h"

#include "app/chat/tab/ChatListViewController.h"
#include "app/common/VUDFileHelper.h"
#include "messaging/Chirpa.h"
#include "platform/base/Background.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"
#include "service/LocalService.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QThread>

namespace {

// Fills the message store of a signed-in client with 1,000 conversations and times the list that
// shows them. The service, the login and the messages must be in place before the window opens.
// Opening and refreshing are each compared with a bare sort, and then the longest frame is sought,
// first while a background thread stores new messages, then while the list is scrolled from top to
// bottom.
constexpr int conversations = 1000, incoming = 300;
constexpr int speed = 120; // points a frame

void receive(int number)
{
    // Message 1007 goes to mate7. The number also serves as the message's id and is added to its
    // time, so a higher number is a newer message.
    const QString chatter = QString("mate%1").arg(number % conversations);
    const CPMessageBodies bodies{CPTextMessageBody(QString("第 %1 题做出来了吗[:D]").arg(number))};
    const auto message = std::make_shared<CPMessage>(QString::number(number), chatter, "stu10001", bodies);
    message->conversationChatter = chatter;
    message->timestamp = 1700000000000 + number;
    Conversations::sharedInstance().insertMessageToDB(message, true);
}

void sortAlone()
{
    QList<CPConversationPtr> all = Conversations::sharedInstance().conversations();
    // Sorts a copy, oldest first. The time is looked up anew for each comparison, so the cost of
    // latestMessage is part of the baseline.
    std::ranges::sort(all, {}, [](const CPConversationPtr &each) { return each->latestMessage()->timestamp(); });
}

double frame()
{
    return seconds([] { QCoreApplication::processEvents(); });
}

double longestFrameWhileReceiving()
{
    bool done = false;
    const auto stream = [] {
        // Numbers run from 1000 to 1000 + 7 * 299 = 3093, clear of the first thousand. Steps of 7
        // reach 300 different conversations, and the 10 ms pause holds the rate to at most 100 a
        // second over at least 3 s.
        for (int number = 0; number < incoming; ++number, QThread::msleep(10))
            receive(conversations + 7 * number);
        return true;
    };
    inBackground(stream, qApp, [&](bool) { done = true; });
    double longest = 0;
    // The pause lies outside the measured frame, so it does not lengthen the result.
    for (; !done; QThread::msleep(1))
        longest = std::max(longest, frame());
    return longest;
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    static const QTemporaryDir home;
    folders::setRoot(home.path());
    LocalService service;
    if (service.startChat())
        return 1;
    service.configureClient();
    VUDFileHelper::userDefaults().set(keys::token, service.signIn("13800000001"));
    VUDFileHelper::userDefaults().set(keys::username, "stu10001");
    Chirpa &engine = Chirpa::sharedInstance();
    if (engine.registerSDKWithAppKey(configuration::text("messagingAppKey"))
        || engine.chatManager.loginWithUsername("stu10001", "im-10001").error)
        return 1;
    for (int number = 0; number < conversations; ++number)
        receive(number);
    for (const CPConversationPtr &conversation : engine.chatManager.conversations.conversations())
        conversation->setExt({{"totalname", "同学" + conversation->chatter()}, {"pic", "tovani"}});

    Window window;
    auto *stack = new NavigationController(new ViewController);
    window.setRoot(stack);
    window.show();
    // Handles the events of the window's first showing, so that the first timed turn does not pay
    // for them.
    frame();
    ChatListViewController *screen = nullptr;
    compare(
        "open the list",
        [&] {
            // Each turn pushes another screen and none is popped, so the pointer ends on the
            // newest one, which the refresh and the fling then use.
            stack->push(screen = new ChatListViewController, false);
            frame();
        },
        sortAlone);
    compare(
        "refresh it, unchanged",
        [&] {
            screen->refreshDataSource();
            frame();
        },
        sortAlone);
    std::printf("longest frame with 100 messages a second: %.2f ms\n", longestFrameWhileReceiving() * 1000);

    auto *list = screen->findChild<ListView *>();
    double longest = 0;
    for (int offset = 0; offset < list->lastOffset(); offset += speed)
        longest = std::max(longest, seconds([&] { list->scrollToOffset(offset, false); }) + frame());
    std::printf("longest frame of a fling over %d rows: %.2f ms\n", list->rowCount(), longest * 1000);
    engine.chatManager.logoffWithUnbindDeviceToken(false);
}
