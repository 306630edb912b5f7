#include "app/account/HYLoginViewController.h"
#include "app/net/Confirmation.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "app/session/Student.h"
#include "app/shell/CustomViewController.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/screens/Hints.h"
#include "tests/app/shell/ShellTest.h"

#include <QDirIterator>
#include <QSignalSpy>

#include <mutex>

namespace {

using service::Failure;

// The login screen over the tabs of a started client.
class LoginTest : public ShellTest
{
protected:
    LoginTest()
    {
        delegate.didFinishLaunchingWithOptions();
        open(true);
    }

    ~LoginTest() override { leaveMessaging(); }

    void open(bool backView)
    {
        delegate.customTab->present(destinations::login(backView));
        login = window.top()->findChild<HYLoginViewController *>();
        const auto fields = login->findChildren<TextField *>();
        account = fields[0];
        password = fields[1];
    }

    void enter(const QString &accountText, const QString &passwordText)
    {
        account->selectAll();
        account->insert(accountText);
        password->setText(passwordText);
        QTest::keyClick(password, Qt::Key_Return);
    }

    bool isOpen() const { return window.top() != delegate.customTab; }
    bool isWaiting() const { return window.findChild<HintPanel *>(); }

    // What the service tells about a student who has given it nothing but a phone number.
    static QJsonObject answer(QJsonObject changes)
    {
        QJsonObject results{{"token", "t-1"}, {"uid", 10001}, {"username", "stu10001"}, {"pwd", "im-10001"}};
        for (const char *key : {"nick", "mobile", "email", "school_s", "pay_pass", "sign_status"})
            results[key] = QJsonValue::Null;
        for (auto change = changes.begin(); change != changes.end(); ++change)
            results[change.key()] = change.value();
        return {{"err_no", "0"}, {"err_msg", "success"}, {"results", results}};
    }

    HYLoginViewController *login = nullptr;
    TextField *account = nullptr;
    TextField *password = nullptr;
};

TEST_F(LoginTest, ChecksWhatIsTypedBeforeAsking)
{
    struct Case {
        const char *account, *password, *hint;
    };
    for (const auto &[name, secret, hint] : {
             Case{"", "tovani123", "请输入账号和密码"},
             {"13800000001", "", "请输入账号和密码"},
             {"林晓雨", "tovani123", "请输入账号和密码"},
             {"13800000001", "abc12", "密码格式不正确"},
             {"13800000001", "abcdefghijklmnopqrstu", "密码格式不正确"},
             {"13800000001", "abc 123", "密码格式不正确"},
             {"13800000001", "ſecret123", "密码格式不正确"},
         }) {
        hints::hide();
        account->setText(name);
        password->setText(secret);
        tap(findText("登录", login));
        EXPECT_EQ(hints::current(), hint) << name << secret;
    }
    EXPECT_TRUE(service.requests("/login/do_login").isEmpty());
}

TEST_F(LoginTest, ANewAccountNeedsItsOwnPassword)
{
    password->setText("tovani123");
    type(account, "1");
    EXPECT_EQ(password->text(), "");
    QTest::keyClick(account, Qt::Key_Return);
    EXPECT_TRUE(password->hasFocus());
    QTest::keyClicks(password, "abc12\r");
    EXPECT_EQ(hints::current(), "密码格式不正确");
    EXPECT_TRUE(password->hasFocus());
}

TEST_F(LoginTest, ARefusedPasswordIsSimplyTypedAgain)
{
    enter("13800000001", "wrong123");
    settle();
    ASSERT_TRUE(password->hasFocus());
    QTest::keyClicks(password, "tovani123\r");
    EXPECT_TRUE(waitFor([this] { return !isOpen(); }));
}

TEST_F(LoginTest, SignsInAndTellsEverybody)
{
    QSignalSpy changed(&Notifications::instance(), &Notifications::loginStateChange);
    QSignalSpy friends(&Notifications::instance(), &Notifications::loadFriendListData);
    enter("xiaoyu@tovani.example ", "tovani123");
    EXPECT_EQ(login->findChild<HintPanel *>()->text(), "登录中...");
    ASSERT_TRUE(waitFor([this] { return !isOpen(); }));
    ASSERT_TRUE(waitFor([&] { return friends.size() == 1; })) << "the messages come later";

    const service::Request request = service.requests("/login/do_login").last();
    EXPECT_EQ(request["mobile"], "xiaoyu@tovani.example");
    EXPECT_EQ(request["pass"], "tovani123");
    EXPECT_EQ(request["appstr"], configuration::text("appstr"));
    EXPECT_EQ(changed.value(0).value(0), false);

    EXPECT_TRUE(session::isSignedIn());
    EXPECT_EQ(settings.text(keys::account), "xiaoyu@tovani.example");
    EXPECT_EQ(settings.text(keys::StuMobile), "13800000001");
    EXPECT_EQ(settings.text(keys::username), "stu10001");
    EXPECT_EQ(settings.text(keys::nick), "晓雨");
    for (const char *flag : {keys::bLogin, keys::bLoginCX, keys::picChange, keys::school_s})
        EXPECT_EQ(settings.integer(flag), 1) << flag;
}

TEST_F(LoginTest, ARememberedAccountGoesAsTheServiceKnowsIt)
{
    window.top()->dismiss();
    settings.set(keys::account, "xiaoyu@tovani.example ");
    open(true);
    QTest::keyClicks(password, "tovani123\r");
    ASSERT_TRUE(waitFor([this] { return !service.requests("/login/do_login").isEmpty(); }));
    EXPECT_EQ(service.requests("/login/do_login").last()["mobile"], "xiaoyu@tovani.example ");
}

TEST_F(LoginTest, TakesThePlaceOfASignInThatOnlyMessagingStillHas)
{
    for (const char *mobile : {"13800000001", "13800000002"}) {
        session::forget();
        if (!isOpen())
            open(true);
        enter(mobile, "tovani123");
        ASSERT_TRUE(waitFor([this] { return !isOpen(); })) << mobile;
    }
    EXPECT_TRUE(waitFor([this] { return chat.isLoggedIn() && session::ownsMessaging(); }));
    EXPECT_EQ(CPConfigManager::shareManager().loginAccount(), "stu10002");
}

TEST_F(LoginTest, KeepsWhatTheServiceKnowsAndDropsTheRest)
{
    settings.set(keys::nick, "上一位同学");
    settings.set(keys::uid, "10002");
    settings.set(keys::pay_pass, true);
    service.fail("/login/do_login", Failure::answer(answer({{"email", "a@b.cn"}, {"mobile", ""}, {"pay_pass", 0}})));
    enter("13800000001", "tovani123");
    ASSERT_TRUE(waitFor([this] { return !isOpen(); }));
    EXPECT_EQ(settings.text(keys::StuMobile), "a@b.cn");
    EXPECT_EQ(settings.value(keys::uid), 10001);
    EXPECT_FALSE(settings.boolean(keys::school_s));
    for (const char *key : {keys::nick, keys::sign_status, keys::pay_pass})
        EXPECT_FALSE(settings.contains(key)) << key;
    student::keepProfile({{"token", "t"}, {"pay_pass", 123456}});
    EXPECT_TRUE(settings.boolean(keys::pay_pass));
}

TEST_F(LoginTest, StaysOpenWhenItFails)
{
    const QJsonObject nothing;
    struct Case {
        const char *name;
        Failure failure;
        QString hint;
    };
    for (const auto &[name, failure, hint] : {
             Case{"refused", Failure::error(1000, "账号或密码错误"), "账号或密码错误"},
             {"no number", Failure::answer(QJsonObject{{"err_msg", "维护中"}}), "维护中"},
             {"no token", Failure::answer(answer({{"token", QJsonValue::Null}})), "登录失败，请稍后再试"},
             {"no messaging account", Failure::answer(answer({{"pwd", QJsonValue::Null}})), "登录失败，请稍后再试"},
             {"no results", Failure::answer(QJsonObject{{"err_no", 0}}), "登录失败，请稍后再试"},
             {"broken", Failure::status(502), "服务器响应异常，服务器地址配置可能有误，请检查"},
         }) {
        settings.set(keys::bLogin, 1);
        settings.set(keys::uid, "10002");
        settings.set(keys::pay_pass, true);
        hints::hide();
        service.fail("/login/do_login", failure);
        enter("13800000001", "tovani123");
        EXPECT_TRUE(waitFor([&] { return hints::current() == hint; })) << name;
        EXPECT_TRUE(isOpen()) << name;
        EXPECT_FALSE(session::isSignedIn()) << name;
        EXPECT_TRUE(settings.boolean(keys::pay_pass)) << name;
        EXPECT_EQ(settings.boolean(keys::bLogin), failure.response.status == 502) << name;
    }
}

TEST_F(LoginTest, WithoutMessagesTheStudentGoesOn)
{
    service.fail("/login/do_login", Failure::answer(answer({{"pwd", "wrong"}, {"school_s", 1}})));
    enter("13800000001", "tovani123");
    ASSERT_TRUE(waitFor([this] { return !isOpen() && !settings.boolean(keys::bLogin); })) << "the chat has refused";
    delegate.customTab->select(2);
    EXPECT_FALSE(isOpen()) << "the me tab asks for a login";
}

TEST_F(LoginTest, KeepsSecretsToItself)
{
    static std::mutex writing;
    static QString log;
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &line) {
        const std::lock_guard guard(writing);
        log += line;
    });
    enter("13800000001", "tovani123");
    EXPECT_TRUE(waitFor([this] { return !isOpen(); }));
    qInstallMessageHandler(nullptr);
    ASSERT_TRUE(settings.synchronize());

    for (const QString &secret : {QString("tovani123"), settings.text(keys::pwd), settings.text(keys::token)}) {
        EXPECT_FALSE(log.contains(secret));
        for (QDirIterator files(home.path(), QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            QFile file(files.next());
            if (!file.open(QIODevice::ReadOnly)) {
                EXPECT_FALSE(file.exists()) << qPrintable(file.fileName()); // what is being saved is renamed meanwhile
                continue;
            }
            const bool isOpenToOthers = file.permissions() & (QFile::ReadGroup | QFile::ReadOther);
            EXPECT_FALSE(isOpenToOthers && file.readAll().contains(secret.toUtf8())) << qPrintable(file.fileName());
        }
    }
}

TEST_F(LoginTest, MayBeLeftWhileItSignsIn)
{
    enter("13800000001", "tovani123");
    window.setRoot(new ViewController);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    settle();
    EXPECT_FALSE(isWaiting());
    EXPECT_FALSE(session::isSignedIn());
}

TEST_F(LoginTest, WhatANoticeHasLedAwayFromIsNotAskedAfterTheSignIn)
{
    window.top()->dismiss();
    for (const int tab : {1, 2}) {
        delegate.customTab->select(tab);
        ASSERT_TRUE(isOpen());
        delegate.showHome();
        window.leadElsewhere();
        ASSERT_FALSE(isOpen());
    }
    open(true);
    enter("13800000001", "tovani123");
    ASSERT_TRUE(waitFor([this] { return !isOpen(); }));
    for (const int tab : {1, 2}) {
        delegate.customTab->select(tab);
        EXPECT_FALSE(isOpen()) << tab;
    }
}

TEST_F(LoginTest, ANoticeLeadsAwayFromOneThatARefusalHasOffered)
{
    window.top()->dismiss();
    signIn();
    EXPECT_TRUE(offersLogin(Reply(QJsonObject{{"err_no", session::notSignedIn}})));
    ASSERT_TRUE(isOpen());
    delegate.customTab->select(1);
    window.leadElsewhere();
    EXPECT_FALSE(isOpen());
    delegate.customTab->select(0);
    EXPECT_TRUE(isOpen());
}

TEST_F(LoginTest, WhatIsTypedStaysWhoeverLearnsNextThatTheLastLoginHasEnded)
{
    window.top()->dismiss();
    signIn();
    settings.set(keys::token, "ended");
    const auto refuse = [] { return offersLogin(Reply(QJsonObject{{"err_no", session::notSignedIn}})); };
    EXPECT_TRUE(refuse());
    const ViewController *offered = window.top();
    ASSERT_TRUE(tapText("注册"));
    window.top()->findChild<TextField *>()->setText("13800000009");
    const QPointer typedInto = window.top();

    EXPECT_TRUE(refuse());
    session::enterMessaging();
    settle();
    ASSERT_TRUE(typedInto && window.top() == typedInto);
    typedInto->dismiss();
    EXPECT_EQ(window.top(), offered);

    window.top()->dismiss();
    EXPECT_TRUE(session::isSignedIn());
    NetworkState::instance().setKind(NetworkState::Kind::Wired); // brings the next try forward
    EXPECT_TRUE(waitFor([] { return !session::isSignedIn(); }));
    EXPECT_TRUE(findText(text("error.Unauthorized")));
    const QWidget *button = findText("确定");
    ASSERT_TRUE(button);
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, button->mapTo(&window, button->rect().center()));
    EXPECT_TRUE(findText(text("error.Unauthorized"))) << "nobody has read it yet";
}

TEST_F(LoginTest, AnotherDeviceTakesOverAlsoWhileOneIsOffered)
{
    window.top()->dismiss();
    signIn();
    EXPECT_TRUE(offersLogin(Reply(QJsonObject{{"err_no", session::notSignedIn}})));
    emit chat.didLoginFromOtherDevice();
    ASSERT_TRUE(waitFor([] { return !session::isSignedIn(); })) << "the two would put each other out in turn";
    EXPECT_TRUE(findText(text("loginAtOtherDevice")));
}

TEST_F(LoginTest, LeadsBackToWhoAskedOrToNewTabs)
{
    constexpr QPoint back(26, 42);
    tap(window.childAt(back));
    EXPECT_FALSE(isOpen());

    const QPointer before(delegate.customTab);
    open(false);
    tap(window.childAt(back));
    EXPECT_FALSE(isOpen());
    EXPECT_NE(delegate.customTab, before);
}

TEST_F(LoginTest, OffersTheAccountThatHasANewPassword)
{
    constexpr char other[] = "13800000002";
    enter("13800000001", "wrong123");
    settle();
    ASSERT_TRUE(tapText("忘记密码?"));
    const auto fields = window.top()->findChildren<TextField *>();
    fields[0]->setText(other);
    tapText("发送验证码");
    settle();
    for (const auto &[field, text] : {std::pair(1, service.code(other)), {2, "new123"}, {3, "new123"}})
        fields[field]->setText(text);
    tapText("确定");
    settle();
    EXPECT_EQ(account->text(), other);
    EXPECT_EQ(password->text(), "");
}

TEST_F(LoginTest, OpensRegistrationAndRecovery)
{
    for (const char *door : {"注册", "忘记密码?"}) {
        ViewController *screen = window.top();
        ASSERT_TRUE(tapText(door));
        EXPECT_NE(window.top(), screen);
        window.top()->dismiss();
        EXPECT_EQ(window.top(), screen);
    }
}

TEST_F(LoginTest, WaitsAtItsTabForWhoFollowsANoticeAndHasNotSignedInMeanwhile)
{
    const auto followNotice = [this] {
        delegate.showHome(new ViewController);
        window.leadElsewhere();
        EXPECT_FALSE(isOpen());
    };
    login->dismiss();
    for (const int tab : {1, 2}) {
        delegate.customTab->select(tab);
        ASSERT_TRUE(tapText("注册"));
        window.top()->findChild<TextField *>()->setText("13800000009");
        followNotice();
        delegate.customTab->select(tab);
        EXPECT_TRUE(findText("13800000009")) << "another login covers it";
        followNotice();
    }
    signIn();
    for (const int tab : {1, 2}) {
        delegate.customTab->select(tab);
        EXPECT_FALSE(isOpen());
    }
}

}
