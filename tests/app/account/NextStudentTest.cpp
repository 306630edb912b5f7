#include "app/session/FriendRequests.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "service/messaging/ChatServer.h"
#include "tests/app/account/StudentTest.h"

#include <QSemaphore>

namespace {

constexpr char profile[] = "/student/studentinfo/info_list";

// A shared desktop: somebody signs in where another student has left something open.
struct NextStudentTest : StudentTest {
    ~NextStudentTest() override { leaveMessaging(); }

    // On the me tab, once the service has ended the login of the one before.
    void signInAs(const QString &mobile)
    {
        if (session::isSignedIn())
            service.failOnce(profile, Failure::error(session::notSignedIn, ""));
        settings.set(keys::picChange, 1);
        delegate.customTab->select(2);
        ASSERT_TRUE(waitFor([] { return findText("忘记密码?"); }));
        fill({mobile, "tovani123"});
        QTest::keyClick(window.top()->findChildren<TextField *>()[1], Qt::Key_Return);
        ASSERT_TRUE(waitFor([] { return !findText("忘记密码?"); }));
        settle();
    }
};

TEST_F(NextStudentTest, OnlyTheSameOneGoesOnWhereTheLoginEnded)
{
    service.chatServer().kill();
    for (const auto &[mobile, isSame] : {std::pair("13800000001", true), {"13800000002", false}}) {
        start();
        delegate.customTab->select(0);
        const QPointer homework = new ViewController;
        open(homework);
        signInAs(mobile);
        EXPECT_EQ(settings.text(keys::StuMobile), mobile);
        EXPECT_EQ(waitFor([&] { return !homework; }, isSame ? 0 : 5000), !isSame);
        EXPECT_EQ(delegate.customTab->selected(), isSame ? 2 : 0);
        const auto isTold = [] { return tapText(text("reconnection.wait")); };
        EXPECT_TRUE(waitFor(isTold)) << "there is no chat server, and the next one shall not be told";
    }
}

TEST_F(NextStudentTest, IsInAsSoonAsTheLastOneHasLeftTheChat)
{
    device::setMediaDevices(true, true);
    struct Slow final : ChatExtension {
        void willLogoff() override { mayLeave.acquire(); }
        QSemaphore mayLeave;
    } slow;
    start();
    session::enterMessaging();
    ASSERT_TRUE(waitFor([this] { return chat.isLoggedIn(); }));
    chat.addExtension(&slow);
    touch({"设置", "退出"});
    ASSERT_FALSE(session::isSignedIn());
    signInAs("13800000002");
    // What comes now is still for the last one.
    emit chat.didLoginFromOtherDevice();
    emit chat.didRemovedFromServer();
    const auto news = std::make_shared<CPMessage>("1", "service", "stu10001", CPMessageBodies());
    news->ext = QJsonObject{{"show_type", "red_news"}, {"act", "addFriend"}};
    emit chat.didReceiveCmdMessage(news);
    Chirpa &engine = Chirpa::sharedInstance();
    emit engine.groups.didReceiveApplyToJoinGroup("g1", "数学组", "bob", "", {});
    emit engine.callManager.callSessionStatusChanged({"s1", "bob", CPCallType::Voice, CPCallStatus::Connected},
                                                     CPCallReason::None, {});
    EXPECT_TRUE(session::isSignedIn());
    EXPECT_FALSE(settings.boolean(keys::addFriend));
    EXPECT_TRUE(std::ranges::none_of(FriendRequests::shared().dataSource(), &ApplyEntity::isForGroup));
    EXPECT_EQ(window.top(), delegate.customTab) << "a call rings";
    slow.mayLeave.release(10);
    EXPECT_TRUE(waitFor([this] { return chat.isLoggedIn() && session::ownsMessaging(); }));
    EXPECT_FALSE(findText(text("reconnection.wait"))) << "an alert says that it failed";
    emit chat.didLoginFromOtherDevice();
    EXPECT_FALSE(session::isSignedIn());
    leaveMessaging();
    chat.removeExtension(&slow);
}

TEST_F(NextStudentTest, IsNotSignedOutByAnAnswerForTheLastOne)
{
    constexpr char exit[] = "/user/exits/exits_user";
    start();
    touch({"设置"});
    service.failOnce(exit, Failure::slow(1000));
    tapText("退出");
    ASSERT_TRUE(waitFor([&] { return count(exit) == 1; }));
    session::startAnew(false); // as when the chat hears first that the login has ended
    signIn("13800000002");
    settle();
    EXPECT_TRUE(session::isSignedIn());
}

TEST_F(NextStudentTest, TheLastOneIsOfflineAlsoWhenThePushesCannotBeEnded)
{
    start();
    session::enterMessaging();
    ASSERT_TRUE(waitFor([this] { return chat.isLoggedIn(); }));
    CPPushManager &push = Chirpa::sharedInstance().pushManager;
    push.didRegisterForRemoteNotificationsWithDeviceToken("a device");
    ASSERT_TRUE(waitFor([&] { return push.hasRegisteredDevice(); }));
    service.fail("/tovanijiaoyu/students/users/stu10001", Failure::status(500));
    session::startAnew();
    EXPECT_TRUE(waitFor([this] { return chat.loginState() == CPChatManager::LoginState::LoggedOut; }));
}

TEST_F(NextStudentTest, OnlyTheLatestOfSeveralInARowIsInTheChat)
{
    struct Slow final : ChatExtension {
        void willLogoff() override { QThread::msleep(200); }
    } slow;
    chat.addExtension(&slow);
    const auto come = [this](const QString &number) {
        EXPECT_TRUE(session::keepSignIn({{"token", service.signIn("1380000000" + number)},
                                         {"uid", "1000" + number},
                                         {"username", "stu1000" + number},
                                         {"pwd", "im-1000" + number}}));
    };
    const auto isIn = [this] { return chat.isLoggedIn() && session::ownsMessaging(); };
    for (int round = 0; round < 6; ++round) {
        SCOPED_TRACE(round);
        come("1");
        ASSERT_TRUE(waitFor(isIn));
        session::startAnew(false);
        come("2");
        QTest::qWait(10 * round);
        session::startAnew(false);
        come(round % 2 ? "1" : "2");
        ASSERT_TRUE(waitFor(isIn));
        workerPool()->waitForDone(); // those before may still be at it
        EXPECT_TRUE(isIn());
    }
    chat.removeExtension(&slow);
}

}
