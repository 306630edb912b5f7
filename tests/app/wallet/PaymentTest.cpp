#include "app/session/Destinations.h"
#include "platform/base/Texts.h"
#include "tests/app/wallet/WalletTest.h"

#include <QDirIterator>

namespace {

constexpr char orders[] = "/user/orders/add", setsPassword[] = "/wallet/mywallet/no1_pay_pass";

struct PaymentTest : WalletTest {
    void buy(const QString &mobile = "13800000001")
    {
        start(mobile);
        open(destinations::payment("5", "6.00"));
    }
    bool isOpen() const { return title() == "支付"; }
};

TEST_F(PaymentTest, TheFirstPaymentSetsThePassword)
{
    buy();
    look("wallet-payment");
    touch({"确认支付", "确定"});
    enter("请输入您要设置的密码", "111111");
    touch({"取消", "是", "确认支付", "确定"});
    enter("请输入您要设置的密码", "111111");
    EXPECT_EQ(count(setsPassword), 0) << "an entry that was given up is no first entry";
    enter("请再次输入密码", "222222");
    look("wallet-password");
    enter("两次输入的密码不一致，请重新设置", "739184");
    enter("请再次输入密码", "739184");

    EXPECT_EQ(last(setsPassword)["mobile"], "13800000001");
    EXPECT_EQ(last(setsPassword)["pay_pass2"], "739184");
    EXPECT_FALSE(isOpen());
    EXPECT_TRUE(findText("80.50元")) << "the me tab knows";
    ASSERT_TRUE(settings.synchronize());
    for (QDirIterator files(home.path(), QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        QFile file(files.next());
        EXPECT_FALSE(file.open(QFile::ReadOnly) && file.readAll().contains("739184")) << file.fileName().toStdString();
    }
}

TEST_F(PaymentTest, ALowBalanceLeadsToATopUpAndBack)
{
    buy("13800000002");
    touch({"确认支付", "确定"});
    enterNew("123456");
    look("wallet-balance-low");
    touch({"余额充值", "10元", "下一步", "微信支付"});
    pay();
    ASSERT_TRUE(isOpen());
    EXPECT_TRUE(findText("15.00元"));

    touch({"确认支付"});
    enter("请输入支付密码", "654321");
    EXPECT_EQ(hints::current(), "支付密码错误，请重新输入");
    EXPECT_EQ(count(orders), 1);
    touch({"确认支付"});
    QTest::keyClicks(window.focusWidget(), "1234567\r");
    settle();
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(balance(), "9.00");
}

TEST_F(PaymentTest, ALostAnswerIsToldAndCostsNoSecondPayment)
{
    buy();
    service.failOnce(setsPassword, Failure::hangUp());
    service.failOnce(orders, Failure::hangUp());
    touch({"确认支付", "确定"});
    enterNew("123456");
    touch({text("pay.unknown"), "确定", "80.50元", "确认支付"});
    enter("请输入支付密码", "123456");
    EXPECT_EQ(hints::current(), "您已购买过该课程，无需再次支付");
    EXPECT_EQ(balance(), "80.50");
}

TEST_F(PaymentTest, AnotherPaymentOfThePriceIsNotTakenForThisOne)
{
    buy();
    api().orderAddUnionpayWithType(1, 6, {&window, [](const Reply &) {}}); // elsewhere
    settle();
    service.failOnce(orders, Failure::cut());
    touch({"确认支付", "确定"});
    enterNew("123456");
    EXPECT_TRUE(isOpen());
    EXPECT_TRUE(findText(text("pay.unknown")));
}

TEST_F(PaymentTest, APasswordWhoseAnswerWasLostCanBeSetAgainButNotReplaced)
{
    constexpr char checksPassword[] = "/wallet/mywallet/pay_pass_istrue";
    buy();
    api().timeout = std::chrono::milliseconds(300);
    service.failOnce(setsPassword, Failure::hangUp());
    service.fail(checksPassword, Failure::cut());
    for (const char *password : {"123456", "654321", "123456"}) {
        EXPECT_EQ(count(orders), 0) << password;
        touch({"确认支付", "确定"});
        enterNew(password);
        EXPECT_TRUE(waitFor([] { return hints::current() != text("wait"); }));
        service.mend();
        api().timeout = std::chrono::seconds(30);
    }
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(balance(), "80.50");
}

TEST_F(PaymentTest, EitherProgramEndsTheScreenOnlyWhenPaid)
{
    for (const auto &[mobile, program, failed] :
         {std::tuple("13800000001", "支付宝", "支付失败"), {"13800000002", "微信支付", "充值失败"}}) {
        buy(mobile);
        touch({program, "确认支付", "取消"});
        EXPECT_EQ(hints::current(), "");
        touch({"确认支付", "模拟支付失败"});
        EXPECT_EQ(hints::current(), failed);
        ASSERT_TRUE(isOpen());
        touch({"确认支付"});
        pay();
        EXPECT_FALSE(isOpen()) << program;
    }
}

TEST_F(PaymentTest, NoProgramGetsAnOrderThatIsNone)
{
    buy();
    for (const char *program : {"支付宝", "微信支付"}) {
        touch({program});
        for (const char *json :
             {R"({"err_no": 7, "results": "a=1"})", R"({"err_no": 0, "results": null})", R"({"results": "a=1"})"}) {
            service.failOnce(orders, answer(json));
            touch({"确认支付"});
            EXPECT_FALSE(findText("立即支付")) << json;
            EXPECT_NE(hints::current(), "") << json;
        }
    }
}

TEST_F(PaymentTest, ADoubleClickOrdersOnceAndNoChoiceNotAtAll)
{
    buy();
    touch({"余额支付", "确认支付"});
    EXPECT_FALSE(findText("提示"));
    touch({"支付宝"});
    service.fail(orders, Failure::slow(200));
    tapText("确认支付");
    touch({"确认支付"});
    EXPECT_EQ(count(orders), 1);
}

TEST_F(PaymentTest, TheEntryKeepsItsDigitsUntilItIsGivenUp)
{
    start();
    QStringList entered;
    ZCTradeView::ask("请输入支付密码", "是否取消支付", stack().top(),
                     [&](const QString &digits) { entered += digits; });
    touch({"删除", "1", "2", "3", "4", "5", "6", "删除", "确定", "隐藏", "取消", "是否取消支付", "否"});
    EXPECT_TRUE(entered.isEmpty());
    touch({"0", "9", "确定"});
    EXPECT_EQ(entered, QStringList{"123450"});
    EXPECT_FALSE(findText("请输入支付密码"));
}

TEST_F(PaymentTest, EachFingerTypesItsDigitHoweverSoonTheNextOneComes)
{
    start();
    QString entered;
    ZCTradeView::ask("请输入支付密码", "是否取消支付", stack().top(), [&](const QString &digits) { entered = digits; });
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    auto fingers = QTest::touchEvent(&window, screen.get(), false);
    const auto place = [this](const QString &key, int beside = 0) {
        return findText(key)->mapTo(&window, findText(key)->rect().center()) - QPoint(0, beside);
    };
    fingers.press(0, place("1")).commit();
    EXPECT_TRUE(qobject_cast<Button *>(findText("1"))->isDown());
    fingers.stationary(0).press(1, place("2")).commit();
    fingers.stationary(0).release(1, place("2")).commit();
    fingers.stationary(0).press(1, place("3")).commit();
    fingers.release(0, place("1")).stationary(1).commit();
    fingers.press(0, place("3")).stationary(1).commit();
    fingers.release(0, place("3")).release(1, place("3")).commit();
    fingers.press(0, place("4")).commit();
    fingers.move(0, place("4", 60)).commit();
    fingers.release(0, place("4", 60)).commit();
    touch({"5", "6", "确定"});
    EXPECT_EQ(entered, "123356");
}

}
