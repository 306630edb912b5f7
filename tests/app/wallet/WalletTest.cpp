#include "tests/app/wallet/WalletTest.h"

#include "app/net/PagedList.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/wallet/WXApiManager.h"
#include "platform/base/Texts.h"

#include <QJsonArray>
#include <QSignalSpy>

namespace {

constexpr char points[] = "/user/myintegral/myintegral_show", details[] = "/wallet/mywallet/get_payment";

Failure payments(int count, int time = 1)
{
    QJsonArray rows;
    while (rows.size() < count)
        rows.append(QJsonObject{{"money", "5.00"}, {"create_time", time + int(rows.size()) / 2}});
    return Failure::answer(QJsonObject{{"err_no", 0}, {"results", QJsonObject{{"results", rows}}}});
}

TEST_F(WalletTest, ATopUpReturnsToTheWalletWithTheNewBalance)
{
    start();
    QSignalSpy told(&Notifications::instance(), &Notifications::zhiFuBaoNotification);
    touch({"我的钱包"});
    look("wallet");
    touch({"充值"});
    look("wallet-amount");
    type(stack().top()->findChild<TextField *>(), "12.05");
    touch({"下一步", "12.05元"});
    look("wallet-programs");
    touch({"支付宝"});
    pay();
    EXPECT_EQ(told.size(), 1);
    EXPECT_EQ(title(), "我的钱包");
    EXPECT_TRUE(findText("98.55"));
    touch({"明细", "+12.05", "-7.50"});
    look("wallet-details");
}

TEST_F(WalletTest, ATopUpThatIsPaidWhileACallRingsIsOver)
{
    start();
    touch({"我的钱包"});
    for (const char *program : {"支付宝", "微信支付"}) {
        touch({"充值", "下一步"});
        emit Notifications::instance().weiXinNotification1();
        EXPECT_EQ(title(), "充值余额") << "another one was paid";
        touch({program});
        tapText("立即支付");
        auto *call = new ViewController;
        window.present(call, false);
        EXPECT_TRUE(waitFor([] { return hints::current() == "充值成功"; })) << program;
        call->dismiss(false);
        settle();
        EXPECT_EQ(title(), "我的钱包") << program;
    }
}

TEST_F(WalletTest, AReportWithoutAnAnswerIsNeitherPaidNorFailed)
{
    start();
    service.failOnce(
        "/user/orders/recharge",
        Failure::answer(QJsonObject{{"err_no", 0}, {"results", "notify_url=" + service.address() + "/lost"}}));
    service.serve("/lost", [](const service::Request &) { return service::Response{504, {}}; });
    touch({"我的钱包", "充值", "下一步", "支付宝"});
    pay();
    EXPECT_TRUE(findText(text("pay.unknown")));
    EXPECT_EQ(hints::current(), "");
    EXPECT_EQ(title(), "充值余额");
}

TEST_F(WalletTest, AnOwnAmountIsJudgedAsAWhole)
{
    start();
    touch({"我的钱包", "充值"});
    auto *field = stack().top()->findChild<TextField *>();
    struct Case {
        const char *typed, *pasted, *goesOnWith;
    };
    for (const auto &[typed, pasted, goesOnWith] : {Case{"05", "", "5元"},
                                                    {"5.", "", "5.0元"},
                                                    {"5.129", "", "5.12元"},
                                                    {"6..5", "", "6.5元"},
                                                    {"99999", "", "99999元"},
                                                    {"7", "5abc", "7元"},
                                                    {"￥５０元", "", "50元"},
                                                    {"4.99", "", ""},
                                                    {"99999.01", "", ""},
                                                    {"100000", "", ""}}) {
        touch({"20元"});
        type(field, typed);
        field->insert(pasted);
        touch({"下一步"});
        EXPECT_EQ(title(), *goesOnWith ? "充值余额" : "充值") << typed;
        if (title() == "充值")
            continue;
        EXPECT_TRUE(findText(goesOnWith)) << typed;
        goBack();
    }
    touch({"10元", "下一步", "10元"});
}

TEST_F(WalletTest, FromTheSearchForATeacherTheWayBackLeadsPastIt)
{
    start();
    for (const int between : {0, 1}) {
        for (int screen = 0; screen < between; ++screen)
            open(new ViewController);
        open(destinations::topUp(true));
        goBack();
        EXPECT_EQ(stack().screens().size(), 1);
    }
}

TEST_F(WalletTest, ThePayPasswordIsResetWithACode)
{
    start();
    touch({"我的钱包", "设置支付密码", "已绑定手机号:13800000001"});
    look("wallet-verify");
    fill({"000000"});
    touch({"下一步"});
    enterNew("123456");
    EXPECT_EQ(hints::current(), "验证码不正确!");
    service.failOnce("/user/verify/sent_verifyforget", Failure::hangUp());
    touch({"发送验证码", "下一步"});
    enterNew("123456");
    EXPECT_EQ(hints::current(), text("code.lost"));
    touch({"发送验证码", "下一步"});
    enterNew("123456");
    EXPECT_EQ(hints::current(), "验证码错误或已失效");
    goBack();
    touch({"设置支付密码"});
    fill({service.code("13800000001")});
    service.failOnce("/wallet/mywallet/forget_pay_pass", answer("{}"));
    for (const bool isSet : {false, true}) {
        touch({"下一步"});
        enterNew("123456");
        EXPECT_EQ(settings.contains(keys::pay_pass), isSet);
    }
    EXPECT_EQ(title(), "我的钱包");
    EXPECT_TRUE(findText("修改支付密码"));
}

TEST_F(WalletTest, WithoutTopUpsThereIsOnlyTheBalance)
{
    start("13800000003");
    settings.set(keys::recharge, false);
    touch({"我的钱包", "0.00"});
    EXPECT_FALSE(findText("充值") || findText("设置支付密码"));
    settings.set(keys::recharge, true);
    emit Notifications::instance().paymentsTold();
    EXPECT_TRUE(findText("充值")) << "it was not known yet";
    touch({"明细", "暂无收支明细"});
    look("wallet-details-empty");
}

TEST_F(WalletTest, AFailedPageOfPointsIsAskedForAgain)
{
    start();
    touch({"我的Kubit", "320", "+200点", "-20点"});
    look("wallet-points");
    auto *list = stack().top()->findChild<PagedList *>();
    EXPECT_EQ(list->rowCount(), 6) << "a page that fills no window is followed by the next";
    service.failOnce(points, answer(R"({"err_no": 0, "results": {"results": [{}, {}, {}, {}, {}]}})"));
    service.failOnce(points, Failure::cut());
    list->pulled();
    settle();
    EXPECT_EQ(list->rowCount(), 5);
    drag(list, {100, 500}, {100, 300});
    settle();
    EXPECT_EQ(last(points)["page"], "3");
    EXPECT_EQ(list->rowCount(), 6);
    service.failOnce(points, answer(R"({"err_no": 0, "results": {"results": null, "total_integral": 0}})"));
    list->pulled();
    settle();
    EXPECT_EQ(list->rowCount(), 6);
    EXPECT_TRUE(findText("320"));

    service.failOnce(points, Failure::error(session::notSignedIn, ""));
    list->pulled();
    touch({"您还没有登录，请先登录"});
    EXPECT_EQ(stack().screens().size(), 1);
}

TEST_F(WalletTest, TheDetailsBeginAtTheirFirstPageAfterAReturn)
{
    for (const int time : {21, 11, 21})
        service.failOnce(details, payments(10, time));
    start();
    window.resize(320, 568);
    touch({"我的钱包", "明细"});
    auto *list = stack().top()->findChild<PagedList *>();
    list->endReached();
    settle();
    ASSERT_EQ(list->rowCount(), 20);
    open(new ViewController);
    stack().pop();
    settle();
    EXPECT_EQ(last(details)["page"], "1");
    EXPECT_EQ(list->rowCount(), 10);
}

TEST_F(WalletTest, TheServiceMayRefuseThePageAfterTheLastOrGiveTheLastAgain)
{
    start();
    touch({"我的钱包"});
    const std::tuple<int, Failure, int> cases[] = {{3, Failure::error(1001, "没有更多数据"), 3},
                                                   {3, payments(3), 3},
                                                   {10, payments(10), 10},
                                                   {12, payments(12), 12},    // knows no pages
                                                   {10, payments(1, 5), 11}}; // two of the same second
    for (const auto &[first, next, shown] : cases) {
        service.failOnce(details, payments(first));
        service.fail(details, next);
        touch({"明细"});
        auto *list = stack().top()->findChild<PagedList *>();
        for (int pull = 0; pull < 2; ++pull) {
            list->endReached();
            settle();
        }
        EXPECT_EQ(list->rowCount(), shown);
        EXPECT_EQ(hints::current(), "");
        service.mend();
        stack().pop();
    }
}

TEST_F(WalletTest, AScreenMayBeLeftWhileItLoads)
{
    start();
    service.fail(points, Failure::error(session::notSignedIn, ""));
    stack().push(destinations::points());
    stack().pop();
    touch({"我的钱包"});
    EXPECT_EQ(title(), "我的钱包") << "the late answer pops nothing";
}

TEST_F(WalletTest, WeChatsAnswerToAPaymentIsShown)
{
    start();
    WXApiManager::sharedManager().onResp({WXApiManager::Response::Kind::Payment, -1, "签名错误"});
    EXPECT_TRUE(findText("支付结果：失败！retcode = -1, retstr = 签名错误"));
}

}
