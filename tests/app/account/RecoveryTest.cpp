#include "app/account/ForgetCodeViewController.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/SendCodeButton.h"
#include "platform/base/Texts.h"
#include "platform/ui/Theme.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"

namespace {

using service::Failure;

constexpr char phone[] = "13800000001";
constexpr char email[] = "xiaoyu@tovani.example";

class RecoveryTest : public AppTest
{
protected:
    RecoveryTest()
    {
        theme::setAnimated(false);
        settings.remove("verify_token12");
        window.setRoot(new ViewController);
        window.show();
        (void)QTest::qWaitForWindowExposed(&window);
        window.present(new NavigationController(new ForgetCodeViewController));
        fields = window.top()->findChildren<TextField *>();
        sender = window.top()->findChild<SendCodeButton *>();
    }

    void fill(const QStringList &texts)
    {
        for (int index = 0; index < texts.size(); ++index)
            fields[index]->setText(texts[index]);
    }

    // The hint that follows a tap, at once or after the service's answer.
    bool tells(QWidget *button, const QString &hint)
    {
        hints::hide();
        tap(button);
        return waitFor([&] { return hints::current() == hint; });
    }

    bool isOpen() const { return window.top() != window.root(); }

    UserDefaults &settings = VUDFileHelper::userDefaults();
    QList<TextField *> fields; // account, code, password, its repetition
    SendCodeButton *sender = nullptr;
};

TEST_F(RecoveryTest, SetsANewPasswordWithACodeByPhone)
{
    fill({"+86 138 0000 0001"});
    ASSERT_TRUE(tells(sender, "发送成功"));
    EXPECT_EQ(service.requests("/user/verify/sent_verifyforget").last()["mobile"], phone);
    EXPECT_EQ(sender->text(), "(59秒)");
    EXPECT_FALSE(sender->isEnabled());
    const QString token = settings.text("verify_token12");
    EXPECT_FALSE(token.isEmpty());

    const QString code = service.code(phone);
    fill({phone, code, "new12345", "new12345"});
    ASSERT_TRUE(tells(findText("确定"), "密码找回成功"));
    const service::Request request = service.requests("/login/forget_pass").last();
    EXPECT_EQ(request["mobile"], phone);
    EXPECT_EQ(request["verify"], code);
    EXPECT_EQ(request["verify_token"], token);
    EXPECT_EQ(request["pass"], "new12345");
    EXPECT_EQ(request["pass2"], "new12345");
    EXPECT_FALSE(settings.contains("verify_token12"));
    EXPECT_FALSE(isOpen());
}

TEST_F(RecoveryTest, SetsANewPasswordWithACodeByEmail)
{
    fill({email});
    tap(sender);
    EXPECT_EQ(hints::current(), "发送中...");
    ASSERT_TRUE(waitFor([] { return hints::current() == "发送成功"; }));
    EXPECT_EQ(service.requests("/setting/bindingemail/SendVerifyEmailCode").last()["email"], email);

    const QString code = service.code(email);
    fill({email, code, "new12345", "new12345"});
    tap(findText("确定"));
    tap(findText("返回"));
    EXPECT_TRUE(isOpen()) << "it waits for the answer";
    ASSERT_TRUE(waitFor([] { return hints::current() == "密码找回成功"; }));
    const service::Request request = service.requests("/login/forget_pass_email").last();
    EXPECT_EQ(request["mobile"], email);
    EXPECT_EQ(request["verify"], code);
    EXPECT_EQ(request["pass"], "new12345");
    EXPECT_EQ(request["pass2"], "new12345");
    EXPECT_FALSE(isOpen());
}

TEST_F(RecoveryTest, TheNextCodeIsTypedOverTheLastOne)
{
    fill({phone, "000000"});
    fields[1]->setFocus();
    ASSERT_TRUE(tells(sender, "发送成功"));
    QTest::keyClicks(fields[1], service.code(phone).insert(3, " - "));
    EXPECT_EQ(fields[1]->text(), service.code(phone));
}

TEST_F(RecoveryTest, ChecksTheInputsBeforeAsking)
{
    const auto check = [this](const QStringList &inputs, const QString &hint, int focus) {
        fill(inputs);
        fields[0]->setFocus();
        EXPECT_TRUE(tells(findText("确定"), hint)) << inputs.join(' ').toStdString();
        EXPECT_TRUE(fields[focus]->hasFocus()) << inputs.join(' ').toStdString();
    };
    check({"", "123456", "new12345", "new12345"}, "账号不能为空", 0);
    check({"abc", "123456", "new12345", "new12345"}, "请输入正确账号", 0);
    check({phone, "123456", "new12345", "new12345"}, "验证码错误", 0); // none was sent

    settings.set("verify_token12", "t");
    check({phone, "", "new12345", "new12345"}, "验证码错误", 0);
    check({phone, "123456", "", "new12345"}, "密码不能为空", 2);
    check({phone, "123456", "new12", "new12"}, "请输入6~20位密码", 2);
    check({phone, "123456", "new12345", ""}, "密码不能为空", 3);
    check({phone, "123456", "new12345", "new1234"}, "两次密码不一致", 0);

    check({email, "", "new12345", "new12345"}, "请输入验证码", 0);
    check({email, "12345", "new12345", "new12345"}, "验证码错误", 0);
    check({email, "123456", "new12", "new12"}, "请输入6~20位密码", 3);
    check({email, "123456", "new12345", "new1234"}, "两次输入的密码不一致", 0);
    for (const char *path : {"/login/forget_pass", "/login/forget_pass_email"})
        EXPECT_TRUE(service.requests(path).isEmpty());
}

TEST_F(RecoveryTest, SaysWhyTheServiceRefuses)
{
    const QJsonObject busy{{"err_no", 0}, {"err_msg", "请稍后再试"}};
    service.fail("/setting/bindingemail/SendVerifyEmailCode", Failure::answer(busy));
    fill({email});
    EXPECT_TRUE(tells(sender, "请稍后再试"));
    fill({"13900000000"});
    EXPECT_TRUE(tells(sender, "该账号还没有注册"));
    service.fail("/user/verify/sent_verifyforget", Failure::hangUp());
    fill({phone});
    EXPECT_TRUE(tells(sender, "服务器出问题了，请您稍后再试"));
    EXPECT_TRUE(sender->isEnabled());
    fill({phone, service.code(phone), "new12345", "new12345"});
    EXPECT_TRUE(tells(findText("确定"), text("code.lost")));

    settings.set("verify_token12", "old");
    fill({phone, "000000", "new12345", "new12345"});
    EXPECT_TRUE(tells(findText("确定"), "验证码错误或已失效"));
    EXPECT_TRUE(fields[3]->hasFocus());
    EXPECT_TRUE(isOpen());
}

TEST_F(RecoveryTest, TheNextCodeMayBeAskedForAfterAWhile)
{
    SendCodeButton button(nullptr, std::chrono::milliseconds(2));
    QStringList shown;
    button.countTime();
    while (!button.isEnabled()) {
        shown.append(button.text());
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents); // a timer fires once in each pass
    }
    EXPECT_EQ(shown.first(), "(59秒)");
    EXPECT_EQ(shown.last(), "(01秒)");
    EXPECT_EQ(button.text(), "重新发送");
}

}
