#include "app/common/Emoji.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextArea.h"
#include "tests/app/account/StudentTest.h"
#include "tests/support/FakePrograms.h"

#include <QDir>

namespace {

struct SettingsTest : StudentTest {
    SettingsTest()
    {
        start();
        touch({"设置"});
    }

    void passCheckFor(const QString &row)
    {
        touch({row});
        fill({"tovani123"});
        touch({"下一步"});
    }

    bool hasStartedAnew() const { return !session::isSignedIn() && delegate.customTab->selected() == 0; }
};

TEST_F(SettingsTest, EveryChangeAsksForThePasswordFirst)
{
    look("account-settings");
    for (const auto &[row, left] : {std::pair("更换账号", ""), {"修改密码", "wrong123"}, {"绑定邮箱", ""}}) {
        touch({row});
        fill({"wrong123"});
        touch({"下一步", "您输入的密码有误", "确定"});
        auto *field = stack().top()->findChild<TextField *>();
        EXPECT_EQ(field->text(), left) << row;
        EXPECT_EQ(field->selectedText().size(), field->text().size()) << "what is typed next replaces it";
        look("account-password-check");
        fill({"tovani123"});
        touch({"下一步"});
        EXPECT_EQ(stack().screens().size(), 4) << row;
        goBack();
        EXPECT_EQ(title(), "设置") << "the way back passes over the check";
        settle();
    }
}

TEST_F(SettingsTest, ANewNumberIsTheNextLogin)
{
    passCheckFor("更换账号");
    look("account-new-number");
    fill({"137 1234 5678", "000000"});
    touch({"完成"});
    EXPECT_EQ(hints::current(), "手机号输入错误") << "no code was asked for";
    service.failOnce("/user/verify/sent_verify", Failure::hangUp());
    touch({"发送验证码", "完成"});
    EXPECT_EQ(hints::current(), text("code.lost"));
    touch({"发送验证码", "完成"});
    EXPECT_EQ(hints::current(), "更换失败");
    fill({"13712345678", service.code("13712345678")});
    touch({"完成"});
    EXPECT_EQ(hints::current(), "更换成功，请重新登录");
    EXPECT_TRUE(hasStartedAnew());
    EXPECT_EQ(settings.text(keys::account), "13712345678");
}

TEST_F(SettingsTest, ANewAddressIsBoundWithItsCode)
{
    passCheckFor("绑定邮箱");
    look("account-new-email");
    fill({"nobody"});
    touch({"发送验证码", "邮箱格式不正确", "确定"});
    fill({"new@tovani.example "});
    touch({"发送验证码", "完成"});
    EXPECT_EQ(hints::current(), "邮箱绑定失败");
    fill({"new@tovani.example", service.code("new@tovani.example")});
    touch({"完成"});
    EXPECT_EQ(title(), "设置");
    EXPECT_TRUE(findText("new@tovani.example"));
}

TEST_F(SettingsTest, ACodeForRecoveryBindsNoAddressOfAnotherAccount)
{
    constexpr char address[] = "shared@tovani.example";
    const auto bind = [&] {
        std::optional<int> err_no;
        api().t_teacherVerifyEmailCodeWithEmail(address, service.code(address),
                                                {&window, [&](const Reply &reply) { err_no = reply.err_no(); }});
        settle();
        return err_no.value();
    };
    api().t_teacherSendChangeEmailVerifyEmailCodeWithEmail(address, {});
    settle();
    ASSERT_EQ(bind(), 0);
    signIn("13800000002");
    api().t_teacherForgetPassWordSendVerifyEmailCodeWithEmail(address, {});
    settle();
    EXPECT_NE(bind(), 0);
}

TEST_F(SettingsTest, ANewPasswordEndsTheLoginOnceItIsConfirmed)
{
    passCheckFor("修改密码");
    look("account-new-password");
    auto *field = stack().top()->findChild<TextField *>();
    type(field, "a-b 1");
    EXPECT_EQ(field->text(), "ab1");
    touch({"完成"});
    EXPECT_EQ(hints::current(), "请输入6~20位密码");
    fill({"abc123", "abc1234"});
    touch({"完成", "两次密码不一致", "确定"});
    fill({"abc123", "abc124"});
    touch({"完成"});
    EXPECT_EQ(hints::current(), "两次密码不一致");

    fill({"abc123", "abc123"});
    service.failOnce("/user/myinfo/edit", answer("{}"));
    touch({"完成"});
    EXPECT_TRUE(session::isSignedIn());
    touch({"完成"});
    EXPECT_EQ(hints::current(), "密码修改成功，请重新登录");
    EXPECT_TRUE(hasStartedAnew());
}

TEST_F(SettingsTest, SigningOutLeavesOnlyTheAccountsName)
{
    settings.set(keys::pay_pass, true);
    constexpr const char *ofLessons[] = {"MyID", "userId", "userName", "ClassID", "BKWebcastID", "currentUplaodFile"};
    for (const char *key : ofLessons)
        settings.set(key, "1");
    const QString diagnosis = folders::documents() + "/Diagnosis";
    ASSERT_TRUE(QDir().mkpath(diagnosis) && folders::writeFile(diagnosis + "/diagnose-ios-1.zip", "1"));
    service.failOnce("/user/exits/exits_user", answer(R"({"err_msg": "稍后再试"})"));
    touch({"退出", "稍后再试", "确认"});
    EXPECT_TRUE(session::isSignedIn());
    touch({"退出"});
    EXPECT_TRUE(hasStartedAnew());
    for (const char *key :
         {keys::uid, keys::pwd, keys::StuMobile, keys::pay_pass, keys::school_s, keys::myInfo, keys::email})
        EXPECT_FALSE(settings.contains(key)) << key;
    for (const char *key : ofLessons)
        EXPECT_FALSE(settings.contains(key)) << key;
    EXPECT_TRUE(waitFor([&] { return !QFile::exists(diagnosis); }));
    EXPECT_EQ(settings.text(keys::account), "13800000001");
}

TEST_F(SettingsTest, ASignOutThatNobodyHasAnsweredIsAskedAboutLater)
{
    api().timeout = std::chrono::milliseconds(300);
    service.failOnce("/user/exits/exits_user", Failure::hangUp());
    service.fail("/student/studentinfo/info_list", Failure::cut());
    tapText("退出");
    ASSERT_TRUE(waitFor([] { return hints::current() == Reply(Reply::Failure::Unsettled).failureText(); }));
    EXPECT_TRUE(session::isSignedIn());
    api().timeout = std::chrono::seconds(30);
    service.mend();
    NetworkState::instance().setKind(NetworkState::Kind::Wired); // brings the question forward
    EXPECT_TRUE(waitFor([this] { return hasStartedAnew(); }));
}

TEST_F(SettingsTest, ClearingTheCacheTouchesNothingElse)
{
    const QString cached = folders::caches() + "/a/.b", kept = folders::documents() + "/kept";
    ASSERT_TRUE(QDir().mkpath(folders::caches() + "/a") && folders::writeFile(cached, "1")
                && folders::writeFile(kept, "2"));
    ASSERT_TRUE(QFile::link(folders::documents(), folders::caches() + "/link"));
    touch({"清除缓存"});
    ASSERT_TRUE(waitFor([] { return hints::current() == "清除成功"; }));
    EXPECT_FALSE(QFile::exists(cached));
    EXPECT_TRUE(QFile::exists(kept));
}

TEST_F(SettingsTest, FeedbackIsCountedCleanedAndSent)
{
    touch({"意见反馈", "提交", "请填写意见再提交哦!", "Ok"});
    look("account-feedback");
    auto *area = stack().top()->findChild<TextArea *>();
    area->insertPlainText(QString(300, u'好'));
    EXPECT_EQ(area->text().size(), 249);
    type(area, "a");
    EXPECT_TRUE(findText("0字"));
    area->setText("很😀好");
    area->moveCursor(QTextCursor::End);
    QTest::keyClicks(area, " !");
    touch({"提交"});
    EXPECT_EQ(last("/setting/message/messageSend")["content"], "很好 !");
    touch({"意见反馈"});
    EXPECT_TRUE(findText("很好 !"));
}

TEST(Emoji, AreRemovedWhereTheyStandAndNoCharacterIsCutInTwo)
{
    for (const auto &[text, left] :
         {std::pair("😀a😀b", "ab"), {"a👨‍👩‍👧b", "ab"}, {"1️⃣2❤️", "2"}, {"☺𠮷", "☺𠮷"}})
        EXPECT_EQ(emoji::removed(text), left);
    EXPECT_EQ(emoji::cut("a𠮷b", 2), "a");
    EXPECT_EQ(emoji::cut("a𠮷b", 3), "a𠮷");
}

TEST_F(SettingsTest, AboutDialsOrTellsTheNumber)
{
    FakePrograms programs;
    goBack();
    QCoreApplication::setApplicationVersion("23");
    touch({"关于", "版本：v23"});
    look("account-about");
    touch({"客服电话", "这台设备不能拨打电话，请用手机拨打 " + configuration::text("servicePhone"), "确定"});
    programs.install("xdg-open");
    touch({"客服电话"});
    EXPECT_TRUE(waitFor([&] {
        return programs.argumentsOf("xdg-open") == QStringList{"tel://" + configuration::text("servicePhone")};
    }));
}

}
