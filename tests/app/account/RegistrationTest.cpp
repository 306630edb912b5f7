#include "app/session/Destinations.h"
#include "platform/base/Texts.h"
#include "tests/app/account/StudentTest.h"

#include <QScopedValueRollback>

namespace {

constexpr char mobile[] = "19712345678", registers[] = "/user/register/do_register",
               sends[] = "/user/verify/sent_verify";

class RegistrationTest : public StudentTest
{
protected:
    RegistrationTest()
    {
        settings.remove("verify_token");
        showTabs();
        delegate.customTab->present(destinations::login());
        touch({"注册"});
    }

    QString askForCode()
    {
        fill({mobile});
        touch({"发送验证码"});
        return service.code(mobile);
    }

    void askForCodeAndComeAgain()
    {
        fill({mobile});
        tapText("发送验证码");
        ASSERT_TRUE(waitFor([&] { return count(sends) == 1; }));
        goBack();
        tapText("注册");
        ASSERT_TRUE(waitFor([] { return findText("完成"); }));
    }
};

TEST_F(RegistrationTest, SignsTheNewStudentInWithNothingOfTheOneBefore)
{
    settings.set(keys::uid, "10001");
    settings.set(keys::StuMobile, "13800000001");
    for (const char *key : {keys::pay_pass, keys::school_s, keys::unit_id})
        settings.set(key, 1);
    look("account-registration");
    QString code = askForCode();
    for (QChar &digit : code)
        digit = QChar(digit.unicode() + u'０' - u'0'); // as an input method may write it
    fill({QString("86") + mobile, code, "newPass99", "newPass99"});
    EXPECT_FALSE(findText("发送验证码")) << "it counts down";
    touch({"完成"});

    ASSERT_TRUE(waitFor([this] { return window.top() == delegate.customTab; }));
    EXPECT_TRUE(findText("马上完善"));
    EXPECT_EQ(settings.text(keys::StuMobile), mobile);
    EXPECT_TRUE(waitFor([this] { return settings.boolean(keys::bLoginCX); })) << "the messages come later";
    for (const char *key : {keys::pay_pass, keys::unit_id})
        EXPECT_FALSE(settings.contains(key)) << key;
    EXPECT_EQ(settings.text(keys::account), mobile);
    leaveMessaging();
}

TEST_F(RegistrationTest, ChecksTheFormBeforeAsking)
{
    fill({mobile, "123456", "abc123", "abc123"});
    touch({"完成"});
    EXPECT_EQ(hints::current(), "验证码输入错误") << "none was asked for";
    service.failOnce(sends, Failure::hangUp());
    fill({mobile, askForCode()});
    touch({"完成"});
    EXPECT_EQ(hints::current(), text("code.lost"));
    askForCode();
    const std::pair<QStringList, QString> cases[] = {
        {{"", "", "", ""}, "手机号不能为空"},
        {{"12345", "", "", ""}, "手机号格式不正确"},
        {{mobile, "", "", ""}, "请输入验证码"},
        {{mobile, "12345", "", ""}, "验证码输入错误"},
        {{mobile, "123456", "abc12", ""}, "请输入6~20位密码"},
        {{mobile, "123456", "", "abc_123"}, "密码应为6~20位字母或数字"},
        {{mobile, "123456", "abc123", ""}, "密码不能为空"},
        {{mobile, "123456", "abc123", "abc124"}, "两次输入的密码不一致"},
        {{mobile, "123456", "abc123", "abc123"}, "请先同意用户协议"},
    };
    touch({"我已阅读并同意"});
    for (const auto &[form, hint] : cases) {
        fill(form);
        tapText("完成");
        EXPECT_EQ(hints::current(), hint);
    }
    EXPECT_EQ(count(registers), 0);
}

TEST_F(RegistrationTest, ACodeCountsThoughItsScreenWasLeftBeforeTheAnswer)
{
    service.failOnce(sends, Failure::slow(1000));
    ASSERT_NO_FATAL_FAILURE(askForCodeAndComeAgain());
    fill({mobile, "123456", "newPass99", "newPass99"});
    tapText("完成");
    EXPECT_EQ(hints::current(), text("wait")) << "the code may be right";
    settle();
    fill({mobile, service.code(mobile)});
    touch({"完成"});
    EXPECT_TRUE(waitFor([] { return session::isSignedIn(); })) << hints::current().toStdString();
    leaveMessaging();
}

TEST_F(RegistrationTest, ACodeThatHangsNeitherHoldsUpTheNextNorComplainsLater)
{
    service.failOnce(sends, Failure::silence());
    {
        const QScopedValueRollback soon(api().timeout, api().timeout / 10);
        ASSERT_NO_FATAL_FAILURE(askForCodeAndComeAgain());
    }
    fill({mobile});
    tapText("发送验证码");
    ASSERT_TRUE(waitFor([&] { return !findText("发送验证码"); })) << "it counts down";
    tapText("完成");
    EXPECT_EQ(hints::current(), "请输入验证码");
    hints::hide();
    EXPECT_FALSE(api().isIdle());
    settle();
    EXPECT_EQ(hints::current(), "");
}

TEST_F(RegistrationTest, WhoHasLeftHearsThatNoCodeWillCome)
{
    service.failOnce(sends, Failure::silence());
    const QScopedValueRollback soon(api().timeout, api().timeout / 10);
    ASSERT_NO_FATAL_FAILURE(askForCodeAndComeAgain());
    settle();
    EXPECT_EQ(hints::current(), Reply(Reply::Failure::TimedOut).failureText());
}

TEST_F(RegistrationTest, AWrongNumberHoldsTheCursor)
{
    QWidget *number = findText("请输入手机号");
    type(number, "137");
    tap(findText("请输入验证码"));
    EXPECT_TRUE(waitFor([=] { return number->hasFocus(); }));
    EXPECT_EQ(hints::current(), "请输入正确手机号");
}

TEST_F(RegistrationTest, OnlyAYesLeadsOn)
{
    askForCode();
    fill({mobile, "000000", "newPass99", "newPass99"});
    touch({"完成"});
    EXPECT_EQ(hints::current(), "验证码错误或已失效");
    for (const Failure &failure : {answer("{}"), Failure::cut()}) {
        service.failOnce(registers, failure);
        touch({"完成"});
    }
    EXPECT_EQ(count(registers), 3);
    EXPECT_TRUE(findText("我已阅读并同意"));
}

TEST_F(RegistrationTest, WhoIsRegisteredOnlySignsInAgain)
{
    fill({mobile, askForCode(), "newPass99", "newPass99"});
    service.fail("/login/do_login", Failure::cut());
    touch({"完成", "完成"});
    EXPECT_EQ(count(registers), 1);
    EXPECT_EQ(count("/login/do_login"), 2);
    EXPECT_EQ(last("/login/do_login")["mobile"], mobile);
}

}
