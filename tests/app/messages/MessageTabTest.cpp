#include "app/chat/input/DXChatBarMoreView.h"
#include "app/chat/input/XHMessageTextView.h"
#include "app/chat/rows/CPChatViewCell.h"
#include "app/chat/screen/ChatQueue.h"
#include "app/chat/screen/ChatViewController.h"
#include "app/chat/tab/ChatListCell.h"
#include "app/chat/tab/ChatListViewController.h"
#include "app/common/DateTexts.h"
#include "app/session/Destinations.h"
#include "app/session/People.h"
#include "messaging/chat/CPChatManager.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/controls/Badge.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/TabBarController.h"
#include "service/messaging/ChatServer.h"
#include "tests/app/shell/ShellTest.h"
#include "tests/support/SpeakerEar.h"

#include <QLineEdit>
#include <QSignalSpy>
#include <QTcpServer>

namespace {

constexpr char friendInfo[] = "/student/personal/friendinfo";

class MessageTab : public ShellTest
{
protected:
    // The next test gets a new store, whatever this one still had under way.
    ~MessageTab() override
    {
        chat.logoffWithUnbindDeviceToken(false);
        DXDBManager::closeChirpaDatabase();
        QDir stores(DirectoryUtils::storeDir(), "stu10001.db*");
        for (const QString &name : stores.entryList())
            stores.remove(name);
    }

    void start()
    {
        signIn();
        delegate.didFinishLaunchingWithOptions({});
        ASSERT_TRUE(waitFor([&] {
            return settings.boolean(keys::bLoginCX) && !Chirpa::sharedInstance().groups.groupList().isEmpty()
                && People::shared().areFriendsKnown();
        }));
    }

    TabBarController &tabs() { return *window.findChild<TabBarController *>(); }
    NavigationController &stack() { return *static_cast<NavigationController *>(tabs().screen(1)); }

    QString openChat()
    {
        const auto *top = dynamic_cast<ChatViewController *>(stack().top());
        return top && top->isOnScreen() ? top->chatter() : QString();
    }

    CPMessagePtr store(const QString &chatter, const QString &words, CPMessageType type = CPMessageType::Chat)
    {
        const auto message = std::make_shared<CPMessage>(QString("id%1").arg(++stored), chatter, "stu10001",
                                                         CPMessageBodies{CPTextMessageBody(words)});
        message->conversationChatter = chatter;
        message->messageType = type;
        message->timestamp = 1700000000000 + stored;
        EXPECT_TRUE(chat.conversations.insertMessageToDB(message, true));
        return message;
    }

    // After the chat that was opened last has marked what it found as read.
    void minimise()
    {
        bool isDone = false;
        ChatQueue({}, {}).ask([] { return true; }, qApp, [&](bool) { isDone = true; });
        ASSERT_TRUE(waitFor([&] { return isDone; }));
        window.setWindowState(Qt::WindowMinimized);
    }

    static bool comes(const QString &words)
    {
        return waitFor([&] { return findText(words); });
    }
    int top(const QString &words) { return findText(words)->mapTo(&window, QPoint()).y(); }
    void save(const QString &name) { savePicture(window, QString("%1-%2").arg(name).arg(window.width())); }

    const SpeakerEar ear;
    int stored = 0;
};

class MessageTabSized : public MessageTab, public testing::WithParamInterface<QSize>
{
protected:
    MessageTabSized() { window.resize(GetParam()); }
};

TRY_AT_EVERY_SIZE(MessageTabSized);

TEST_P(MessageTabSized, TheSampleStudentFindsMessagesOfEachKind)
{
    service.chatServer().stop();
    service.leaveSampleMessages();
    ASSERT_EQ(service.startChat().value_or("").toStdString(), "");
    start();
    tabs().select(1);
    for (const char *words :
         {"同桌", "苏晴", "班主任王老师", "我先去占座啦，等你😃", "[图片]", "[视频]", "初三(2)班", "回声机器人"})
        ASSERT_TRUE(comes(words)) << words;
    EXPECT_LT(top("同桌"), top("苏晴"));
    EXPECT_TRUE(waitFor([&] { return top("初三(2)班") < top("班主任王老师"); })) << "once its last message has come";
    EXPECT_TRUE(waitFor([&] { return window.windowTitle() == "(10) Tovani"; }));
    const CPMessagePtr voice = chat.conversations.conversationForChatter("stu10004")->loadAllMessages().first();
    EXPECT_TRUE(
        waitFor([&] { return QFile::exists(std::get<CPVoiceMessageBody>(voice->messageBodies()[0]).localPath); }));
    save("ChatListViewController");
    for (const QSize size : {QSize(800, 570), QSize(320, 400), GetParam()}) {
        window.resize(size);
        for (const Badge *number : window.findChildren<Badge *>())
            EXPECT_TRUE(!number->isVisible() || number->parentWidget()->rect().contains(number->geometry()))
                << "cut in a window of " << size.width();
    }

    type(findText("搜索"), "");
    window.findChild<QLineEdit *>()->insert("初三");
    ASSERT_TRUE(waitFor([&] { return window.findChildren<ChatListCell *>().size() > 5; }));
    save("ChatListViewController-search");
    tap(window.findChildren<ChatListCell *>().last());
    EXPECT_EQ(stack().screens().size(), 2);
    EXPECT_EQ(stack().top()->navigationItem().title, "初三(2)班");
}

TEST_P(MessageTabSized, ShowsNoticesAndARoomsDetail)
{
    start();
    tabs().select(1);
    EXPECT_TRUE(comes("还没有消息，去通讯录找同学聊聊吧"));
    save("ChatListViewController-empty");

    const QDateTime afternoon({2024, 3, 5}, {14, 5});
    const QJsonObject notice{{"create_time", afternoon.toSecsSinceEpoch()},
                             {"message", QString("本周六晚上系统维护。").repeated(6)}};
    service.failOnce("/user/register/teacherSysMsg", service::Failure::status(500));
    service.failOnce("/user/register/teacherSysMsg",
                     service::Failure::answer({{"err_no", 0}, {"results", QJsonArray{notice, notice}}}));
    stack().push(destinations::systemMessages());
    ASSERT_TRUE(comes("重新加载"));
    hints::hide();
    tapText("重新加载");
    EXPECT_TRUE(comes("2024-03-05 14:05:00"));
    save("systemMessageController");

    ASSERT_FALSE(Chirpa::sharedInstance().chatrooms.joinChatroom("4001").error);
    stack().push(destinations::chatroomDetail("4001"));
    EXPECT_TRUE(comes("2 / 500"));
    EXPECT_TRUE(findText("晚自习室") && comes("班主任王老师"));
    save("ChatroomDetailViewController");
    stack().push(destinations::chatroomDetail("4999"));
    EXPECT_TRUE(waitFor([] { return hints::current() == "没有获取到聊天室详情，请稍后再试"; }));
}

TEST_F(MessageTab, ANameThatTheServiceDidNotGiveIsAskedForAgain)
{
    start();
    store("stu10004", "一"); // a friend, of whom the service has told
    store("stu10007", QString("[:D]\n").repeated(20000));
    store("4001", "三", CPMessageType::ChatRoom);
    chat.conversations.conversationForChatter("stu10006", CPMessageType::Chat);
    service.fail(friendInfo, service::Failure::error(7, "不行"));
    tabs().select(1);
    ASSERT_TRUE(comes("stu10007"));
    EXPECT_TRUE(waitFor([&] { return chat.conversations.conversations().size() == 2; }));

    const QJsonObject nameless{{"stu10007", QJsonObject{{"full_name", QJsonValue::Null}, {"nick", "子墨"}}}};
    service.fail(friendInfo, service::Failure::answer({{"err_no", 0}, {"results", nameless}}));
    tabs().select(0);
    tabs().select(1);
    EXPECT_TRUE(comes("子墨"));
    EXPECT_EQ(service.requests(friendInfo).last()["f_user_code"], "stu10007");
}

TEST_F(MessageTab, AFriendWithANoteNameIsFoundByTheFullNameToo)
{
    start();
    store("stu10004", "你好");
    store("stu10005", "交作业", CPMessageType::GroupChat); // it is called like another friend, 苏晴
    tabs().select(1);
    ASSERT_TRUE(comes("同桌"));
    type(findText("搜索"), "");
    auto *field = window.findChild<QLineEdit *>();
    field->insert("苏晴");
    EXPECT_TRUE(comes("没有找到相符的结果"));
    field->selectAll();
    field->insert("许小满");
    ASSERT_TRUE(waitFor([&] { return !findText("没有找到相符的结果"); }));
    tap(window.findChildren<ChatListCell *>().last());
    EXPECT_EQ(openChat(), "stu10004");
}

TEST_F(MessageTab, ASwipeDeletesTheConversationWithItsUnreadMessages)
{
    start();
    store("stu10004", "留下");
    store("stu10005", "删掉");
    tabs().select(1);
    ASSERT_TRUE(comes("苏晴") && comes("同桌"));
    drag(&window, {250, top("删掉")}, {70, top("删掉")});
    ASSERT_TRUE(
        waitFor([&] { return findText("删除") && findText("删除")->geometry().right() == window.width() - 1; }));
    store("stu10004", "还在");
    emit chat.didUpdateConversationList({});
    ASSERT_TRUE(comes("还在"));
    EXPECT_LT(top("还在"), top("删掉"));
    tapText("删除");
    EXPECT_TRUE(waitFor([&] { return !findText("删掉") && settings.integer(keys::unreadMessagesCount) == 2; }));
    EXPECT_TRUE(findText("还在"));
}

TEST_F(MessageTab, ATapOpensTheChatThatWasPressedOrNoneWhateverComesMeanwhile)
{
    start();
    store("stu10004", "一");
    store("stu10005", "二");
    tabs().select(1);
    ASSERT_TRUE(comes("二"));
    const QPoint first(100, top("二"));
    const auto tapWhileComes = [&](const QString &chatter, const QString &words) {
        QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, first);
        store(chatter, words);
        emit chat.didUpdateConversationList({});
        EXPECT_TRUE(comes(words));
        QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, first);
        return openChat();
    };
    EXPECT_EQ(tapWhileComes("stu10004", "三"), "");
    EXPECT_EQ(tapWhileComes("stu10004", "四"), "stu10004");
}

TEST_F(MessageTab, AMessageInTheBackgroundRaisesANotificationThatOpensItsChat)
{
    start();
    ASSERT_FALSE(
        Chirpa::sharedInstance()
            .pushManager.updatePushOptions({{.displayStyle = CPPushNotificationOptions::DisplayStyle::MessageSummary}})
            .error);
    const auto notified = [&](const std::function<void()> &arrive, const QString &body) {
        minimise();
        arrive();
        ASSERT_TRUE(comes(body));
        window.setWindowState(Qt::WindowNoState);
        EXPECT_TRUE(tapText(body));
    };
    const auto echo = [&] {
        chat.asyncSendMessage(std::make_shared<CPMessage>("bot", CPMessageBodies{CPTextMessageBody("在吗[:D]")}));
    };
    notified(echo, "回声机器人:在吗😃");
    EXPECT_EQ(openChat(), "bot");

    QImage picture(80, 80, QImage::Format_RGB32);
    picture.fill(Qt::red);
    const auto photo =
        std::make_shared<CPMessage>("bot", CPMessageBodies{CPImageMessageBody(CPChatImage(picture, "a.jpg"))});
    static_cast<ChatViewController *>(stack().top())
        ->routerEventWithName({RouterEvent::ImageBubbleTap, MessageModelManager::modelWithMessage(photo)});
    ASSERT_TRUE(waitFor([&] { return openChat().isEmpty(); })) << "a picture covers the chat";

    auto *list = new ViewController; // from which the chat was opened
    stack().setScreens({stack().screens().first(), list, stack().top()}, false);
    const auto arrive = [&] {
        const CPMessagePtr inGroup = store("3001", "交作业", CPMessageType::GroupChat);
        inGroup->groupSenderName = "tea20001";
        emit chat.didReceiveMessage(inGroup);
    };
    notified(arrive, "班主任王老师(初三(2)班):交作业");
    EXPECT_EQ(openChat(), "3001");
    EXPECT_EQ(stack().screens(), QList({stack().screens().first(), list, stack().top()}));

    const QPointer<ViewController> open = stack().top();
    stack().push(new ViewController);
    notified(arrive, "班主任王老师(初三(2)班):交作业");
    EXPECT_EQ(stack().top(), open);

    ASSERT_FALSE(Chirpa::sharedInstance().pushManager.ignoreGroupPushNotification("3001", true).error);
    ASSERT_TRUE(waitFor([] { return !findText("班主任王老师(初三(2)班):交作业"); }));
    window.setWindowState(Qt::WindowMinimized);
    arrive();
    EXPECT_FALSE(findText("班主任王老师(初三(2)班):交作业"));

    EXPECT_FALSE(Chirpa::sharedInstance().pushManager.ignoreGroupPushNotification("3001", false).error);
    EXPECT_TRUE(Chirpa::sharedInstance().pushManager.loadIgnoredGroupIdsFromDatabase().isEmpty())
        << "the group would be silent again after the next start";
}

TEST_F(MessageTab, ANotificationOfAGroupThatHasGoneOpensNoEmptyChat)
{
    start();
    minimise();
    emit chat.didReceiveMessage(store("3009", "再见", CPMessageType::GroupChat));
    ASSERT_TRUE(comes(text("receiveMessage")));
    ASSERT_TRUE(chat.conversations.removeConversationByChatter({"3009", CPMessageType::GroupChat}, true, true));
    window.setWindowState(Qt::WindowNoState);
    ASSERT_TRUE(tapText(text("receiveMessage")));
    EXPECT_EQ(hints::current(), text("conversation.gone"));
    EXPECT_EQ(stack().screens().size(), 1);

    minimise();
    emit chat.didReceiveMessage(store("stu10004", "在吗"));
    ASSERT_TRUE(comes(text("receiveMessage")));
    session::leaveMessaging(true);
    EXPECT_TRUE(waitFor([] { return !findText(text("receiveMessage")); })) << "the chat is hidden, not gone";
}

TEST_F(MessageTab, NothingIsHeardOrSeenOfMessagesInTheHoursOfQuiet)
{
    start();
    const auto homework = std::make_shared<CPMessage>("1", "service", "stu10001", CPMessageBodies());
    homework->ext = QJsonObject{{"show_type", "red_news"}, {"act", "public_homework"}};
    using NoDisturb = CPPushNotificationOptions::NoDisturb;
    CPPushManager &push = Chirpa::sharedInstance().pushManager;
    minimise();
    for (const NoDisturb status : {NoDisturb::AllDay, NoDisturb::Off}) {
        ASSERT_FALSE(push.updatePushOptions({{.noDisturbStatus = status}}).error);
        emit chat.didReceiveMessage(store("stu10004", "在吗"));
        emit Chirpa::sharedInstance().contacts.didReceiveBuddyRequest("stu10005", "");
        emit chat.didReceiveCmdMessage(homework);
        const bool isTold = status == NoDisturb::Off;
        const auto tells = [&] {
            return isTold ? findText("还有 2 条通知") : window.findChild<Panel *>({}, Qt::FindDirectChildrenOnly);
        };
        EXPECT_EQ(waitFor(tells, isTold ? 10'000 : 300), isTold);
    }
    session::startAnew();
    EXPECT_TRUE(waitFor([&] { return window.findChildren<Panel *>(Qt::FindDirectChildrenOnly).isEmpty(); }))
        << "the next student is told nothing of it";
}

TEST_F(MessageTab, ANotificationGoesWhenItsMessageIsReadOrItsStudentHasLeft)
{
    start();
    tabs().select(1);
    stack().push(destinations::chat({.chatter = "stu10004"}));
    const std::pair<const char *, std::function<void()>> cases[] = {{"stu10004", [] {}},
                                                                    {"stu10005", [] { session::startAnew(); }}};
    for (const auto &[chatter, then] : cases) {
        minimise();
        emit chat.didReceiveMessage(store(chatter, "在吗"));
        QPointer<QWidget> notification;
        ASSERT_TRUE(waitFor([&] {
            return notification = window.findChildren<Panel *>(Qt::FindDirectChildrenOnly).value(0);
        })) << chatter;
        window.setWindowState(Qt::WindowNoState);
        then();
        EXPECT_TRUE(waitFor([&] { return !notification; })) << chatter;
    }
}

TEST_F(MessageTab, TheRobotIsAmongTheContactsOfWhoHasNoConversationWithIt)
{
    service.leaveSampleMessages();
    start();
    tabs().select(1);
    tapText("通讯录");
    ASSERT_TRUE(comes("班主任王老师"));
    type(findText("搜索"), "");
    for (QLineEdit *field : window.findChildren<QLineEdit *>())
        if (field->isVisible())
            field->insert("回声");
    ASSERT_TRUE(comes("回声机器人") && tapText("回声机器人"));
    EXPECT_EQ(openChat(), "bot");
}

TEST_F(MessageTab, AFriendWhoLeavesTakesTheChatAlongAndWhoAsksOrRefusesIsNamed)
{
    start();
    emit chat.didReceiveMessage(store("stu10004", "再见"));
    EXPECT_TRUE(waitFor([&] { return amplitudeOf(1320, ear.heard(), 48000) > 100; }));
    tabs().select(1);
    tapText("再见");
    EXPECT_EQ(openChat(), "stu10004");
    device::setMediaDevices(true, true);
    emit stack().top()->findChild<DXChatBarMoreView *>()->moreViewTakePicAction();
    EXPECT_EQ(openChat(), "") << "its camera covers it";
    emit Chirpa::sharedInstance().contacts.didRemovedByBuddy("stu10004");
    EXPECT_EQ(window.top(), &tabs());
    EXPECT_EQ(hints::current(), "删除 同桌") << "as the student knows her";
    EXPECT_TRUE(waitFor([&] { return stack().screens().size() == 1 && !findText("再见"); }));

    emit Chirpa::sharedInstance().contacts.didRemovedByBuddy("stu10002"); // with whom there is no conversation
    EXPECT_EQ(hints::current(), "删除 陈一鸣");

    emit Chirpa::sharedInstance().contacts.didRejectedByBuddy("stu10007");
    EXPECT_TRUE(comes("周子墨 拒绝了你的请求"));
    window.setWindowState(Qt::WindowMinimized);
    emit Chirpa::sharedInstance().contacts.didReceiveBuddyRequest("stu10007", {});
    EXPECT_TRUE(comes("周子墨 请求加你为好友"));
}

TEST_F(MessageTab, SaysSoWhileTheLinkIsDown)
{
    const QString header = "消息服务未连接，请检查你的网络";
    start();
    store("stu10004", "你好");
    tabs().select(1);
    EXPECT_FALSE(findText(header));
    service.chatServer().kill();
    ASSERT_TRUE(comes(header));
    save("ChatListViewController-offline");
    ASSERT_EQ(service.startChat().value_or("").toStdString(), "");
    EXPECT_TRUE(waitFor([&] { return !findText(header); }));
}

TEST_F(MessageTab, AStartWithoutTheServiceIsToldAndMadeGoodByAPull)
{
    const QString header = "你还没有登录消息服务，下拉即可登录";
    signIn();
    settings.set(keys::bLoginCX, 1); // as the last run left it
    service.fail("/login/re_login", service::Failure::cut());
    delegate.didFinishLaunchingWithOptions({});
    tabs().select(1);
    ASSERT_TRUE(comes(header));
    service.mend();
    for (ListView *list : window.findChild<ChatListViewController *>()->findChildren<ListView *>())
        if (list->pulled)
            list->pulled();
    EXPECT_TRUE(waitFor([&] { return chat.isLoggedIn() && !findText(header); }));
}

TEST_F(MessageTab, AStartWithoutANetworkShowsWhatIsStoredAndSignsInWhenOneComes)
{
    start();
    store("stu10004", "你好");
    chat.clearMemoryInfo(); // as at the end of a run
    DXDBManager::closeChirpaDatabase();
    CPConfigManager::shareManager().loginInfo = CPLoginInfo();
    NetworkState::instance().setKind(NetworkState::Kind::None);
    service.fail("/login/re_login", service::Failure::cut());

    delegate.didFinishLaunchingWithOptions({});
    static_cast<TabBarController *>(window.root())->select(1);
    EXPECT_TRUE(comes("你好"));
    save("ChatListViewController-stored");
    settle();
    EXPECT_FALSE(chat.isLoggedIn());
    service.mend();
    service.forgetRequests();
    NetworkState::instance().setKind(NetworkState::Kind::Wifi);
    EXPECT_TRUE(waitFor([&] { return !service.requests("/login/re_login").isEmpty(); }, 5000)) << "not at once";
    EXPECT_TRUE(waitFor([&] { return chat.isLoggedIn(); }));
    EXPECT_TRUE(findText("你好"));

    chat.logoffWithUnbindDeviceToken(false);
    emit chat.didServersChanged();
    EXPECT_TRUE(waitFor([&] { return chat.isLoggedIn(); })) << "nobody signs in at the new servers";
}

TEST_F(MessageTab, WhatIsWrittenStaysOnTheScreenAndInTheStoreWhileNoServerCanBeFound)
{
    start();
    store("stu10004", "你好");
    tabs().select(1);
    const auto serveInstead = [this](const service::Failure &answer) {
        return [=, this] {
            chat.options.enableUseIp();
            service.fail("/tovani/server.xml", answer);
        };
    };
    const std::pair<const char *, std::function<void()>> troubles[] = {
        {"a closed port", [&] { service.chatServer().kill(); }},
        {"a refused list", serveInstead(service::Failure::status(404))},
        {"a page", serveInstead(service::Failure::answer({200, "<html></html>", "text/html"}))},
    };
    const auto failsToSignIn = [] { return comes(text("reconnection.wait")) && tapText(text("reconnection.wait")); };
    for (const auto &[name, begin] : troubles) {
        SCOPED_TRACE(name);
        chat.clearMemoryInfo(); // as at the end of a run
        DXDBManager::closeChirpaDatabase();
        CPConfigManager::shareManager().loginInfo = CPLoginInfo();
        begin();
        session::resume();
        ASSERT_TRUE(failsToSignIn() && comes("同桌"));
        auto *opened = destinations::chat({.chatter = "stu10004"});
        stack().push(opened);
        auto *field = opened->findChild<XHMessageTextView *>();
        type(field, name);
        QTest::keyClick(field, Qt::Key_Return);
        type(field, "half");
        session::enterMessaging();
        ASSERT_TRUE(comes(text("reconnection.wait")));

        chat.options.disableUseIp();
        ASSERT_EQ(service.startChat().value_or("").toStdString(), "");
        session::enterMessaging();
        ASSERT_TRUE(waitFor([this] { return chat.isLoggedIn() && settings.boolean(keys::bLoginCX); }));
        EXPECT_TRUE(waitFor([] { return !findText(text("reconnection.wait")); })) << "an old alert stays";
        ASSERT_EQ(stack().top(), opened);
        EXPECT_EQ(field->toPlainText(), "half");
        EXPECT_EQ(chat.conversations.conversationForChatter("stu10004")->latestMessage()->messageBodies()[0],
                  CPMessageBody(CPTextMessageBody(name)));
        stack().popTo(stack().screens().first());
    }
}

TEST_F(MessageTab, TellsOfAFailedSignInAndOfAnAccountThatIsGone)
{
    start();
    emit chat.didRemovedFromServer();
    EXPECT_TRUE(comes(text("loginUserRemoveFromServer")) && tapText("确定"));
    EXPECT_FALSE(chat.isLoggedIn());
    service.chatServer().kill();
    tabs().select(1);
    session::enterMessaging();
    EXPECT_TRUE(comes(text("reconnection.retry")));
    save("MainViewController-failed");
    pressKey(Qt::Key_Return);
    EXPECT_TRUE(session::isSignedIn()) << "the key was meant for a message";
    session::enterMessaging();
    EXPECT_TRUE(comes(text("reconnection.retry")));
    EXPECT_TRUE(comes(text("message.signedOut")));
    EXPECT_TRUE(tapText(text("logout")));
    EXPECT_TRUE(waitFor([] { return !session::isSignedIn(); }));
}

TEST_F(MessageTab, NoRepeatedSignInUndoesTheStudentsOwn)
{
    start();
    chat.logoffWithUnbindDeviceToken(false);
    service.chatServer().kill();
    session::enterMessaging();
    ASSERT_TRUE(comes(text("reconnection.wait")) && tapText(text("reconnection.wait")));
    session::enterMessaging();
    workerPool()->waitForDone(); // it has failed too, which nobody has heard yet

    QTcpServer silent;
    const QSignalSpy connections(&silent, &QTcpServer::newConnection);
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost, service.chatServer().port));
    session::enterMessaging();
    ASSERT_TRUE(waitFor([&] { return connections.size() == 1; }));
    NetworkState::instance().setKind(NetworkState::Kind::Wired); // brings a repetition that waits forward
    EXPECT_FALSE(waitFor([&] { return connections.size() > 1; }, 500));
}

TEST_F(MessageTab, AsksAGuestToSignInAndAStudentForTheSchool)
{
    delegate.didFinishLaunchingWithOptions({});
    tabs().select(1);
    EXPECT_TRUE(findText("登录"));
    signIn();
    settings.set(keys::school_s, false);
    delegate.showNewTabs();
    window.findChildren<TabBarController *>().last()->select(1);
    EXPECT_TRUE(findText("马上完善"));
}

}
