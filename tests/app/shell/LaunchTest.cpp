#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "app/shell/CustomViewController.h"
#include "messaging/base/Clock.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Background.h"
#include "platform/base/DeviceFacts.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"
#include "service/messaging/ChatServer.h"
#include "tests/app/shell/ShellTest.h"

#include <QSignalSpy>
#include <QTcpServer>

namespace {

using service::Failure;
using namespace std::chrono_literals;

class LaunchTest : public ShellTest
{
protected:
    ~LaunchTest() override { leaveMessaging(); }

    bool asked(const QString &path) const { return !service.requests(path).isEmpty(); }
    bool isSignedIn() const { return settings.integer(keys::bLogin) && settings.integer(keys::bLoginCX); }

    // However long the link pauses.
    static bool comes(const std::function<bool()> &condition)
    {
        return waitFor([&] {
            Clock::advance(100ms);
            return condition();
        });
    }

    QSignalSpy loginStates{&Notifications::instance(), &Notifications::loginStateChange};
    QSignalSpy friendLoads{&Notifications::instance(), &Notifications::loadFriendListData};
};

TEST_F(LaunchTest, TheFirstStartShowsTheGuideAndAsksForNoLogin)
{
    settings.remove(keys::firstStart_1);
    signIn();
    delegate.didFinishLaunchingWithOptions();
    EXPECT_NE(window.root(), delegate.customTab);
    EXPECT_TRUE(waitFor([&] { return asked("/version_permissions"); }));
    EXPECT_TRUE(waitFor([&] { return asked("/optimize/optimize/controlInterfaceVersion"); }));
    EXPECT_FALSE(asked("/login/re_login"));
}

TEST_F(LaunchTest, AStrangerSeesTheTabs)
{
    delegate.didFinishLaunchingWithOptions();
    EXPECT_EQ(window.root(), delegate.customTab);
    EXPECT_TRUE(waitFor([&] { return settings.boolean(keys::pay) && settings.boolean(keys::recharge); }));
    EXPECT_FALSE(asked("/login/re_login"));
}

TEST_F(LaunchTest, TheStoredLoginIsRenewedAtTheServiceAndForMessages)
{
    signIn();
    settings.remove(keys::email);
    delegate.didFinishLaunchingWithOptions();
    bool isIn = false;
    session::enterMessaging({&delegate, [&](const CPOutcome &error) { isIn = !error; }});
    ASSERT_TRUE(waitFor([&] { return isSignedIn(); }));
    EXPECT_TRUE(isIn);
    EXPECT_EQ(service.requests("/login/re_login").size(), 1) << "the first may have voided the token of the second";
    EXPECT_EQ(service.requests("/login/re_login")[0]["mcode"], device::modelName());
    EXPECT_EQ(settings.text(keys::StuMobile), "13800000001");
    EXPECT_EQ(settings.text(keys::email), "xiaoyu@tovani.example");
    EXPECT_EQ(loginStates.value(0), QVariantList{false});
    EXPECT_EQ(friendLoads.size(), 1);
    EXPECT_TRUE(chat.isLoggedIn());
    EXPECT_FALSE(findText("确定"));
}

TEST_F(LaunchTest, ARefusedLoginIsForgottenQuietly)
{
    signIn();
    service.fail("/login/re_login", Failure::error(2100, "请重新登录"));
    delegate.didFinishLaunchingWithOptions();
    EXPECT_TRUE(waitFor([&] { return !session::isSignedIn(); }));
    EXPECT_FALSE(isSignedIn());
    EXPECT_EQ(hints::current(), "");
    bool isAnswered = false;
    session::enterMessaging({&delegate, [&](const CPOutcome &error) { isAnswered = error.has_value(); }});
    EXPECT_TRUE(isAnswered);
}

TEST_F(LaunchTest, ARefusedRenewalEndsTheLoginAlsoWhenTheFirstTryFoundNoService)
{
    signIn();
    service.fail("/login/re_login", Failure::cut());
    delegate.didFinishLaunchingWithOptions();
    settle();
    ASSERT_TRUE(session::isSignedIn());
    service.fail("/login/re_login", Failure::error(1000, "账号已停用"));
    session::enterMessaging();
    EXPECT_TRUE(waitFor([] { return !session::isSignedIn(); }));
    EXPECT_TRUE(findText(text("error.Unauthorized")));
}

TEST_F(LaunchTest, TheStudentsOwnTriesDoNotPutOffTheAutomaticOne)
{
    signIn();
    service.fail("/login/re_login", Failure::cut());
    delegate.didFinishLaunchingWithOptions();
    for (int pull = 0; pull < 4; ++pull) {
        settle();
        session::enterMessaging();
    }
    settle();
    service.mend();
    EXPECT_TRUE(waitFor([this] { return chat.isLoggedIn(); }));
}

TEST_F(LaunchTest, TheEnginesAutomaticLoginIsNoSecondRoadIntoTheChat)
{
    signIn();
    settingsfile::updateLoginInfo({"stu10001", "im-10001", {}});
    settingsfile::turn(ChatOption::AutoLogin, true);
    const QSignalSpy tried(&chat, &ChatCore::didLoginWithInfo);
    const auto isTried = [&](int times) {
        const bool isEnough = waitFor([&] { return tried.size() >= times; });
        settle();
        workerPool()->waitForDone();
        QCoreApplication::processEvents();
        return isEnough && tried.size() == times;
    };
    NetworkState::instance().setKind(NetworkState::Kind::None);
    delegate.didFinishLaunchingWithOptions();
    EXPECT_TRUE(isTried(1)) << "at the start";
    NetworkState::instance().setKind(NetworkState::Kind::Wifi);
    EXPECT_TRUE(isTried(2)) << "when the network has come";
    EXPECT_TRUE(chat.isLoggedIn());
    EXPECT_TRUE(settingsfile::isOn(ChatOption::AutoLogin)) << "the student has chosen it";
}

TEST_F(LaunchTest, AnotherTryOfTheStudentDoesNotWaitForADeadPath)
{
    QTcpServer silent;
    const QSignalSpy tried(&silent, &QTcpServer::newConnection);
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    signIn();
    delegate.didFinishLaunchingWithOptions();
    CPConfigManager::shareManager().sdkConfig.change([&](CPSDKConfigModel &config) {
        config.enableIPAccess = false;
        config.imPort = silent.serverPort();
    });
    ASSERT_TRUE(waitFor([&] { return tried.size() == 1; }));
    session::enterMessaging();
    settle();
    Clock::advance(15s);
    EXPECT_TRUE(waitFor([&] { return tried.size() == 2; }, 5000));
}

TEST_F(LaunchTest, WhatMayBePaidIsAskedUntilItIsKnown)
{
    for (const Failure &answer : {Failure::cut(), Failure::error(1000, "系统维护中"), Failure::answer(QJsonObject())}) {
        settings.remove(keys::recharge);
        service.fail("/version_permissions", answer);
        delegate.didFinishLaunchingWithOptions();
        settle();
        EXPECT_FALSE(settings.contains(keys::recharge));
        service.mend();
        NetworkState::instance().setKind(NetworkState::Kind::None);
        NetworkState::instance().setKind(NetworkState::Kind::Wifi);
        EXPECT_TRUE(waitFor([&] { return settings.boolean(keys::recharge); }));
    }
}

TEST_F(LaunchTest, AnUnreachableServiceChangesNothing)
{
    signIn();
    settings.set(keys::bLogin, 1);
    for (const char *path : {"/version_permissions", "/optimize/optimize/controlInterfaceVersion"})
        service.fail(path, Failure::cut());
    // A proxy may answer in the service's place.
    for (const Failure &answer : {Failure::cut(), Failure::answer(QJsonObject()), Failure::answer({.body = "[]"})}) {
        hints::hide();
        service.forgetRequests();
        service.fail("/login/re_login", answer);
        delegate.didFinishLaunchingWithOptions();
        settle();
        EXPECT_NE(hints::current(), "");
        EXPECT_TRUE(asked("/login/re_login"));
        EXPECT_TRUE(session::isSignedIn());
        EXPECT_EQ(settings.integer(keys::bLogin), 1);
        EXPECT_FALSE(chat.isLoggedIn());
    }
}

TEST_F(LaunchTest, ALateAnswerDoesNotUndoWhatTheStudentDidMeanwhile)
{
    const QJsonObject renewed{{"err_no", 0}, {"results", QJsonObject{{"token", "old"}}}};
    service.fail("/login/re_login", Failure::answer(renewed));
    signIn();
    delegate.didFinishLaunchingWithOptions();
    session::forget();
    settle();
    EXPECT_FALSE(session::isSignedIn());
}

TEST_F(LaunchTest, NullsInTheProfileLeaveSoundSettings)
{
    const QJsonValue null;
    QJsonObject profile{{"token", "t7"},    {"mobile", null},   {"email", "a@b.cn"},
                        {"school_s", null}, {"pay_pass", null}, {"sign_status", null}};
    settings.set(keys::pay_pass, true);
    settings.set(keys::sign_status, "1");
    EXPECT_TRUE(session::keepProfile(profile.toVariantMap()));
    EXPECT_EQ(settings.text(keys::token), "t7");
    EXPECT_EQ(settings.text(keys::StuMobile), "a@b.cn");
    EXPECT_FALSE(settings.boolean(keys::school_s));
    EXPECT_TRUE(settings.boolean(keys::pay_pass));
    EXPECT_FALSE(settings.contains(keys::sign_status));

    profile["email"] = null;
    EXPECT_TRUE(session::keepProfile(profile.toVariantMap()));
    EXPECT_EQ(settings.value(keys::email), "");
    EXPECT_TRUE(settings.synchronize());

    profile["token"] = null;
    EXPECT_FALSE(session::keepProfile(profile.toVariantMap()));
    EXPECT_EQ(settings.text(keys::token), "t7");
}

TEST_F(LaunchTest, WithoutMessagesTheStudentIsToldAndKeepsTheToken)
{
    const QString token = "/" + configuration::text("messagingAppKey").replace('#', '/') + "/token";
    signIn();
    service.fail(token, Failure::status(404));
    delegate.didFinishLaunchingWithOptions();
    EXPECT_TRUE(waitFor([] { return findText("用户不存在"); }));
    EXPECT_TRUE(waitFor([&] { return settings.value(keys::bLogin) == 0; }));
    EXPECT_TRUE(session::isSignedIn());
    EXPECT_EQ(friendLoads.size(), 0);
}

TEST_F(LaunchTest, ALoginElsewhereStartsOver)
{
    signIn();
    delegate.didFinishLaunchingWithOptions();
    ASSERT_TRUE(waitFor([&] { return isSignedIn(); }));
    delegate.customTab->select(2);
    const QPointer<CustomViewController> before = delegate.customTab;

    XMPPManager otherDevice;
    ASSERT_FALSE(otherDevice.loginWithJid(chat.link.myJID().bare(), "im-10001"));
    ASSERT_TRUE(waitFor([] { return findText("提示"); }));
    EXPECT_FALSE(session::isSignedIn());
    EXPECT_NE(delegate.customTab, before);
    EXPECT_EQ(window.root(), delegate.customTab);
    EXPECT_EQ(delegate.customTab->selected(), 0);
    EXPECT_TRUE(waitFor([&] { return !before; }));
}

TEST_F(LaunchTest, ComesBackToTheChatUnlessAnotherMayHaveTakenThePlace)
{
    const QString question = "/student/studentinfo/info_list";
    signIn();
    delegate.didFinishLaunchingWithOptions();
    ASSERT_TRUE(waitFor([&] { return isSignedIn(); }));
    const auto breakLink = [&](std::chrono::minutes length = 0min) {
        service.forgetRequests();
        service.chatServer().kill();
        ASSERT_TRUE(comes([&] { return asked(question); }));
        settle();
        Clock::advance(length);
        ASSERT_EQ(service.startChat().value_or("").toStdString(), "");
        service.forgetRequests();
    };
    for (const Failure &outOfOrder : {Failure::cut(), Failure::error(1000, "系统维护中")}) {
        service.fail(question, outOfOrder);
        breakLink();
        ASSERT_TRUE(comes([&] { return chat.isConnected(); }));
    }
    const QString address = configuration::text("api");
    for (const auto &[unreached, isRefused] : {std::pair("", false), {"http://127.0.0.1:1", true}}) {
        configuration::set("api", unreached);
        std::optional<bool> mayReturn;
        session::answerWhetherToReturn([&](bool may) { mayReturn = may; });
        EXPECT_TRUE(waitFor([&] { return mayReturn == isRefused; })) << "refused: " << isRefused;
    }
    configuration::set("api", address);
    breakLink(10min);
    ASSERT_TRUE(comes([&] { return service.requests(question).size() > 2; })) << "nobody knows who is in by now";
    EXPECT_FALSE(chat.isConnected());
    service.mend();
    ASSERT_TRUE(comes([&] { return chat.isConnected(); }));
    EXPECT_TRUE(session::isSignedIn());
    EXPECT_FALSE(asked("/login/re_login")) << "a new token would void that of what is on its way";

    breakLink();
    (void)service.signIn("13800000001");
    XMPPManager otherDevice;
    const QSignalSpy replaced(&otherDevice, &XMPPManager::xmppDidLoginFromOtherDevice);
    ASSERT_FALSE(otherDevice.loginWithJid(chat.link.myJID().bare(), "im-10001"));
    ASSERT_TRUE(comes([&] { return !session::isSignedIn(); }));
    EXPECT_TRUE(findText(text("error.Unauthorized")));
    EXPECT_TRUE(waitFor([&] { return chat.loginState() == CPChatManager::LoginState::LoggedOut; }));
    EXPECT_TRUE(otherDevice.isConnected() && replaced.isEmpty());
}

TEST_F(LaunchTest, TheEndTurnsTheWindowBack)
{
    struct Turned : ViewController {
        void viewWillAppear() override { Application::instance().setAllowRotation(true); }
        void viewRemoved() override { Application::instance().setAllowRotation(false); }
    };
    Window turned;
    {
        AppDelegate ending(turned);
        ending.didFinishLaunchingWithOptions();
        ending.showHome(new Turned);
        ASSERT_TRUE(turned.isLandscape());
    }
    EXPECT_FALSE(turned.isLandscape());
}

TEST_F(LaunchTest, EveryLossOfTheNetworkIsToldOnce)
{
    NetworkState::instance().setKind(NetworkState::Kind::None);
    delegate.didFinishLaunchingWithOptions();
    NetworkState::instance().setKind(NetworkState::Kind::Wifi);
    EXPECT_TRUE(waitFor([] { return !findText("请检查你的网络状态"); }));
    NetworkState::instance().setKind(NetworkState::Kind::None);
    for (int loss = 0; loss < 2; ++loss) {
        ASSERT_TRUE(findText("请检查你的网络状态"));
        tapText("确定");
        NetworkState::instance().setKind(NetworkState::Kind::Wifi);
        EXPECT_FALSE(findText("请检查你的网络状态"));
        NetworkState::instance().setKind(NetworkState::Kind::None);
    }
    NetworkState::instance().setKind(NetworkState::Kind::Wifi);
}

}
