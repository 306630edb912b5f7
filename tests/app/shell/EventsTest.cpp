#include "app/common/views/UnReadBubbleView.h"
#include "app/session/Notifications.h"
#include "app/session/Undisturbed.h"
#include "app/shell/CustomViewController.h"
#include "app/wallet/PaymentChannels.h"
#include "messaging/Chirpa.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"
#include "tests/app/shell/ShellTest.h"

#include <QSignalSpy>

namespace {

using service::Failure;

// The started client, and what reaches it from outside.
class EventsTest : public ShellTest
{
protected:
    EventsTest()
    {
        delegate.didFinishLaunchingWithOptions();
        EXPECT_TRUE(waitFor([this] { return !delegate.pushHandler.MYdeviceToken.isEmpty(); }));
    }

    ViewController *topOfHome() const
    {
        return static_cast<NavigationController *>(delegate.customTab->screen(0))->top();
    }

    bool hasDot() const { return delegate.customTab->findChild<UnReadBubbleView *>()->isVisible(); }

    void command(const QString &showType, const QString &act)
    {
        auto message = std::make_shared<CPMessage>("1", "service", "stu10001", CPMessageBodies());
        message->ext = QJsonObject{{"show_type", showType}, {"act", act}};
        emit chat.didReceiveCmdMessage(message);
    }

    Notifications &notifications = Notifications::instance();
};

TEST_F(EventsTest, APushOpensItsPageAtHome)
{
    signIn();
    settings.set(keys::bLogin, 1);
    delegate.customTab->select(2);
    service.forgetRequests();
    EXPECT_EQ(service.push("新的作业来啦", service.address() + "/pages/welcome.html"), 1);
    ASSERT_TRUE(waitFor([this] { return topOfHome()->navigationItem().title == "新的作业来啦"; }));
    EXPECT_EQ(delegate.customTab->selected(), 0);
    EXPECT_FALSE(delegate.customTab->bar()->isVisible());
    ASSERT_TRUE(waitFor([this] { return !service.requests("/user/myinfo/pushIsRead").isEmpty(); }));
    EXPECT_EQ(service.requests("/user/myinfo/pushIsRead")[0]["is_read"], "1");
}

TEST_F(EventsTest, APressThatWasMeantForHomeDoesNotPutAwayThePageOfAPush)
{
    settle();
    delegate.pushHandler.didReceiveRemoteNotification({{"url", service.address() + "/pages/welcome.html"}});
    const ViewController *page = topOfHome();
    QWidget *back = window.childAt(20, 22);
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {20, 22});
    EXPECT_EQ(topOfHome(), page);
    tap(back);
    EXPECT_NE(topOfHome(), page);
}

TEST_F(EventsTest, APushWaitsWhileTheWindowIsAway)
{
    QSignalSpy unread(&notifications, &Notifications::notRead);
    Alert{.message = "要退出吗"}.show(topOfHome());
    window.showMinimized();
    service.push("新的作业来啦", service.address() + "/pages/welcome.html");
    ASSERT_TRUE(waitFor([&] { return unread.size() > 0 && window.windowTitle() == "(1) Tovani"; }));
    QSignalSpy returned(&notifications, &Notifications::EnterForegroundActivateSpeaker);
    window.showNormal();
    EXPECT_TRUE(waitFor([&] { return returned.size() == 1; }));
    EXPECT_EQ(window.windowTitle(), "Tovani");
    EXPECT_TRUE(service.requests("/user/myinfo/pushIsRead").isEmpty());
    savePicture(window, "push-waiting");
    ASSERT_TRUE(tapText("新的作业来啦"));
    EXPECT_TRUE(waitFor([this] { return topOfHome()->navigationItem().title == "新的作业来啦"; }));
    EXPECT_FALSE(findText("要退出吗")) << "it waits for the screen that asks";
}

TEST_F(EventsTest, APushCoversNoLesson)
{
    settle();
    ViewController *lesson = topOfHome();
    undisturbed::whileShown(lesson);
    QSignalSpy unread(&notifications, &Notifications::notRead);
    service.push("新的作业来啦", service.address() + "/pages/welcome.html");
    ASSERT_TRUE(waitFor([&] { return unread.size() > 0; }));
    EXPECT_EQ(topOfHome(), lesson);
}

TEST_F(EventsTest, APushWaitsBehindTheBellWhileItWouldCoverOrInterruptSomething)
{
    const QString page = service.address() + "/pages/welcome.html";
    auto *tab = delegate.customTab;
    const auto back = [this] { goBack(*topOfHome()); };
    const std::tuple<const char *, std::function<void()>, std::function<void()>> things[] = {
        {"a homework", [&] { delegate.showHome(new ViewController); }, back},
        {"a call", [&] { tab->present(new ViewController); }, [&] { window.top()->dismiss(); }},
        {"a question", [&] { Alert{.message = "要退出吗"}.show(tab); }, [] { tapText("确定"); }},
        {"a text", [&] { (new TextField({}, topOfHome()))->setFocus(); }, [&] { delete window.focusWidget(); }},
        {"a tap that waits", [&] { topOfHome()->showHud("请稍候…"); }, [&] { topOfHome()->hideHud(); }},
    };
    settle();
    for (const auto &[name, begin, end] : things) {
        SCOPED_TRACE(name);
        begin();
        const ViewController *top = topOfHome();
        QSignalSpy unread(&notifications, &Notifications::notRead);
        service.push("新的作业来啦", page);
        ASSERT_TRUE(waitFor([&] { return unread.size() > 0; }));
        EXPECT_EQ(topOfHome(), top);
        end();
    }
    EXPECT_TRUE(service.requests("/user/myinfo/pushIsRead").isEmpty());

    for (int push = 1; push <= 5; ++push) {
        service.push("新的作业来啦", page);
        ASSERT_TRUE(waitFor([&] { return service.requests("/user/myinfo/pushIsRead").size() == push; }));
        EXPECT_EQ(topOfHome()->navigation()->screens().size(), 1 + push) << "each lies upon the one before";
    }
    const ViewController *last = topOfHome();
    delegate.pushHandler.didReceiveRemoteNotification({{"id", 9001}, {"url", page}});
    EXPECT_EQ(topOfHome(), last) << "nobody reads so many";
    last->navigation()->popToRoot();
    delegate.pushHandler.didReceiveRemoteNotification({{"id", 9001}, {"url", page}});
    settle();
    auto *field = new TextField({}, topOfHome());
    field->setFocus();
    QSignalSpy unread(&notifications, &Notifications::notRead);
    service.push("新的作业来啦", page);
    ASSERT_TRUE(waitFor([&] { return unread.size() > 0; }));
    EXPECT_TRUE(field->isVisible()) << "what is typed into a push's page is not covered by the next";
}

TEST_F(EventsTest, OpeningTheLastUnreadPushQuietsTheBell)
{
    settle();
    for (const int id : {9001, 9002, 9003}) {
        EXPECT_TRUE(settings.boolean(keys::notRead));
        delegate.pushHandler.didReceiveRemoteNotification({{"id", id}});
        settle();
    }
    EXPECT_FALSE(settings.boolean(keys::notRead));
}

TEST_F(EventsTest, APushWithoutItsKeysHarmsNothing)
{
    for (const QVariantMap &payload :
         {QVariantMap(),
          {{"aps", 7}, {"id", "x"}, {"url", QVariantList{1}}},
          {{"aps", QVariantMap{{"alert", QVariantMap()}}}, {"url", "file:///etc/passwd"}}}) {
        service.forgetRequests();
        delegate.pushHandler.didReceiveRemoteNotification(payload);
        settle();
        EXPECT_EQ(service.requests("/user/myinfo/pushIsRead").size(), 1);
    }
    delegate.customTab->select(2);
    EXPECT_TRUE(findText("登录"));
}

TEST_F(EventsTest, CommandMessagesRaiseTheDotAndAnnounceHomework)
{
    QSignalSpy news(&notifications, &Notifications::red_news);
    QSignalSpy papers(&notifications, &Notifications::PresentViewPaper);
    command("sys_news", "addFriend");
    EXPECT_EQ(news.size(), 0);
    command("red_news", "downpaper");
    EXPECT_EQ(news.size(), 1);
    EXPECT_FALSE(hasDot());
    command("red_news", "addFriend");
    EXPECT_TRUE(hasDot());

    command("red_news", "correct");
    EXPECT_FALSE(findText("您的作业被老师批改了，请注意查看"));
    window.showMinimized();
    command("red_news", "correct");
    window.showNormal();
    delegate.customTab->select(1);
    ASSERT_TRUE(tapText("您的作业被老师批改了，请注意查看"));
    EXPECT_EQ(delegate.customTab->selected(), 0);
    EXPECT_EQ(papers.size(), 1);
}

TEST_F(EventsTest, TheDotStaysWhileSomethingIsUnread)
{
    struct Case {
        bool request;
        int messages;
        bool dot;
    };
    for (const auto &[request, messages, dot] :
         {Case{false, 3, true}, {false, 0, false}, {true, 0, true}, {true, 2, true}}) {
        settings.set(keys::addFriend, request);
        settings.set(keys::unreadMessagesCount, messages);
        emit notifications.MessagesCountChanged();
        EXPECT_EQ(hasDot(), dot) << request << messages;
    }
    savePicture(window, "tabs-unread");
    settings.set(keys::addFriend, false);
    settings.set(keys::unreadMessagesCount, 0);
    emit notifications.applycountIsEmpty();
    EXPECT_FALSE(hasDot());
}

TEST_F(EventsTest, TheDotIsBackWhenAStudentWithUnreadMessagesSignsInAgain)
{
    const auto enter = [this] {
        signIn();
        session::enterMessaging();
        return waitFor([this] { return settings.integer(keys::bLoginCX) == 1; });
    };
    ASSERT_TRUE(enter());
    const auto unread = std::make_shared<CPMessage>("1", "bob", "stu10001", CPMessageBodies{CPTextMessageBody("hi")});
    ASSERT_TRUE(chat.conversations.insertMessageToDB(unread, true));
    ASSERT_TRUE(waitFor([this] { return hasDot(); }));
    leaveMessaging();
    session::forget();
    delegate.showNewTabs();

    ASSERT_TRUE(enter());
    EXPECT_EQ(settings.integer(keys::unreadMessagesCount), 1);
    EXPECT_TRUE(chat.conversations.removeAllConversationsWithDeleteMessages(true, true));
}

TEST_F(EventsTest, GroupNewsAreTold)
{
    const auto told = [](const QString &text) {
        const bool isTold = waitFor([&] { return findText(text); });
        tapText("OK") || tapText("确定");
        return isTold;
    };
    const CPGroupPtr group = CPGroup::groupWithId("g1");
    group->info.change([](CPGroupInfo &info) { info.groupSubject = "数学组"; });
    CPGroupManager &groups = Chirpa::sharedInstance().groups;
    emit groups.didLeaveGroup({group}, CPGroupLeaveReason::Destroyed);
    EXPECT_FALSE(findText("OK"));
    emit groups.didLeaveGroup({group}, CPGroupLeaveReason::BeRemoved);
    EXPECT_TRUE(told("你已被移出群组「数学组」"));
    emit groups.didReceiveRejectApplyToJoinGroupFrom("bob", "数学组", "人数已满", {});
    EXPECT_TRUE(told("人数已满"));
    emit groups.didReceiveRejectApplyToJoinGroupFrom("bob", "数学组", "", {});
    EXPECT_TRUE(told("加入群组「数学组」的申请没有通过"));
    emit groups.didAcceptInvitationFromGroup({CPGroup::groupWithId("g2")});
    EXPECT_TRUE(told("你已加入群组「g2」"));
    emit groups.didReceiveApplyToJoinGroup("g1", "数学组", "bob", "%2", errors::ServerTimeout);
    EXPECT_TRUE(told("bob 申请加入群组「数学组」：%2（申请没有送达：服务器响应超时，请稍后重试）"));
    emit chat.didBindDeviceWithError(errors::APNSRegistrationFailureToken);
    EXPECT_TRUE(told("消息推送没有开通，不在线时可能收不到新消息提醒"));
}

TEST_F(EventsTest, CallsComeInOneAtATimeAndOnlyWhenTheyCanBeAnswered)
{
    CPCallManager &calls = Chirpa::sharedInstance().callManager;
    QSignalSpy changes(&calls, &CPCallManager::callSessionStatusChanged);
    const auto ring = [&](CPCallType type, const QString &id = "s1") {
        QCoreApplication::processEvents();
        changes.clear();
        emit calls.callSessionStatusChanged({id, "stu10007", type, CPCallStatus::Connected}, CPCallReason::None, {});
        QCoreApplication::processEvents();
        return changes.size() == 1; // another one ends the call
    };
    device::setMediaDevices(false, false);
    EXPECT_FALSE(ring(CPCallType::Voice));
    ASSERT_TRUE(findText("无法使用麦克风"));
    tapText("确定");
    device::setMediaDevices(false, true);
    EXPECT_FALSE(ring(CPCallType::Video));
    ASSERT_TRUE(findText("无法使用摄像头"));
    tapText("确定");
    configuration::set("speaker", "none");
    EXPECT_FALSE(ring(CPCallType::Voice));
    ASSERT_TRUE(findText("没有找到扬声器或耳机"));
    tapText("确定");
    device::setMediaDevices(false, true);
    settings.set(keys::isShowPicker, true);
    EXPECT_FALSE(ring(CPCallType::Voice));
    settings.remove(keys::isShowPicker);
    EXPECT_EQ(window.top(), delegate.customTab);

    for (const char *call : {"s2", "s3"}) {
        EXPECT_TRUE(ring(CPCallType::Voice, call));
        ViewController *shown = window.top();
        EXPECT_NE(shown, delegate.customTab);
        EXPECT_TRUE(ring(CPCallType::Voice, call));
        EXPECT_FALSE(ring(CPCallType::Voice, "s4"));
        EXPECT_EQ(window.top(), shown);
        shown->dismiss();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        EXPECT_TRUE(ring(CPCallType::Voice, call)) << "one's own, that was left as it began to ring";
        EXPECT_EQ(window.top(), delegate.customTab);
    }
}

TEST_F(EventsTest, ACallWithoutALinkSaysWhy)
{
    device::setMediaDevices(true, true);
    emit notifications.callOutWithChatter("stu10007", Notifications::Call::Video);
    EXPECT_EQ(hints::current(), CPError(errors::ServerNotLogin).description);
}

TEST_F(EventsTest, ThePaidOrderOrTopUpIsAnnounced)
{
    QSignalSpy orders(&notifications, &Notifications::weiXinNotification);
    QSignalSpy topUps(&notifications, &Notifications::weiXinNotification1);
    service.serve("/paid", [](const service::Request &) { return service::json({{"err_no", 0}}); });
    settings.remove(keys::picChange);
    const QJsonObject order{{"prepayid", "1"}, {"notify_url", service.address() + "/paid"}};
    using enum channels::Purchase;
    const auto pay = [&](channels::Purchase what, const char *button) {
        channels::payWithWeChat(Reply(QJsonObject{{"results", order}}), what, &window);
        ASSERT_TRUE(tapText(button));
    };
    channels::payWithWeChat(Reply(QJsonObject{{"results", order}}), TopUp, &window); // waits below
    pay(Order, "立即支付");
    ASSERT_TRUE(waitFor([&] { return orders.size() == 1; }));
    EXPECT_FALSE(settings.boolean(keys::picChange));
    ASSERT_TRUE(waitFor([] { return tapText("立即支付"); }));
    ASSERT_TRUE(waitFor([&] { return topUps.size() == 1; }));
    EXPECT_TRUE(settings.boolean(keys::picChange));
    hints::hide();
    pay(Order, "取消");
    EXPECT_EQ(hints::current(), "");
    pay(Order, "模拟支付失败");
    EXPECT_EQ(hints::current(), "充值失败");
    EXPECT_EQ(orders.size(), 1);
}

TEST_F(EventsTest, TheDailySignInIsConfirmedEachTime)
{
    for (const int key : {0, int(Qt::Key_Return), int(Qt::Key_Escape)}) {
        emit notifications.customAlertView();
        ASSERT_TRUE(findText("签到成功"));
        savePicture(window, "signed-in-today");
        if (key)
            pressKey(key);
        else
            tapText("确定");
        EXPECT_FALSE(findText("签到成功"));
    }
}

TEST_F(ShellTest, MessagingStartsWithThePublicOrAPrivateServer)
{
    const CPConfigManager &engine = CPConfigManager::shareManager();
    for (const char *key : {keys::identifier_enable, keys::identifier_import, keys::identifier_imserver})
        settings.remove(key);
    settings.set(keys::identifier_appkey, "old#key");
    ChatEvents().start();
    EXPECT_EQ(settings.text(keys::identifier_appkey), configuration::text("messagingAppKey"));
    EXPECT_EQ(settings.value(keys::identifier_enable), false);
    EXPECT_EQ(settings.text(keys::identifier_import), "443");
    EXPECT_TRUE(engine.sdkConfig().enableIPAccess);

    settings.set(keys::identifier_enable, true);
    settings.set(keys::identifier_imserver, "im.school.example");
    ChatEvents().start();
    EXPECT_EQ(engine.sdkConfig().imAddress, "im.school.example");
    EXPECT_EQ(engine.sdkConfig().imPort, 443);
    EXPECT_FALSE(engine.sdkConfig().enableIPAccess);
    settings.remove(keys::identifier_enable);
}

}
