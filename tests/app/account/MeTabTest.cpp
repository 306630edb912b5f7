#include "app/account/HYLoginViewController.h"
#include "app/account/MeHeader.h"
#include "platform/ui/controls/Label.h"
#include "tests/app/account/StudentTest.h"

namespace {

constexpr char profile[] = "/student/studentinfo/info_list";

struct MeTabTest : StudentTest {
    void visitAgain()
    {
        delegate.customTab->select(0);
        delegate.customTab->select(2);
        settle();
    }
    bool asksForLogin() const { return window.top()->findChild<HYLoginViewController *>(); }
};

TEST_F(MeTabTest, ShowsTheStudentAndLeadsEverywhere)
{
    start();
    for (const char *text : {"林晓雨", "手机:138****0001", "86.50元"})
        EXPECT_TRUE(findText(text)) << text;
    EXPECT_EQ(settings.value(keys::myInfo).toMap()["full_name"], "林晓雨");
    EXPECT_TRUE(
        waitFor([this] { return window.findChild<MeHeader *>()->findChild<PictureView *>()->name().isEmpty(); }));
    look("account-me");
    for (const char *row :
         {"我的钱包", "我的Kubit", "我的提问", "我的错题", "我的收藏", "我的下载", "扫一扫", "关于", "设置"}) {
        touch({row});
        EXPECT_EQ(title(), row);
        goBack();
    }
    EXPECT_EQ(count(profile), 1) << "only a change loads it anew";
    touch({"推荐好友下载", "QQ好友"});
    EXPECT_TRUE(findText(QUrl(configuration::text("website")).resolved({"/common/download_app_select"}).toString()));
}

TEST_F(MeTabTest, CopesWithWhatAProfileLacks)
{
    start();
    const std::pair<const char *, const char *> cases[] = {
        {R"({"err_msg": "success", "results": {"full_name": null, "mobile": null, "pic": null}})", "手机:无"},
        {R"({"err_msg": "success", "results": {"mobile": "12345", "balance": 12.5}})", "手机:123****"},
        {R"({"err_no": 7, "err_msg": "no", "results": {"mobile": "13900000001", "balance": 1}})", "12.5元"},
    };
    for (const auto &[json, shown] : cases) {
        service.failOnce(profile, answer(json));
        settings.set(keys::picChange, 1);
        visitAgain();
        EXPECT_TRUE(findText(shown)) << json;
    }
    service.failOnce(profile, Failure::error(session::notSignedIn, ""));
    visitAgain();
    EXPECT_TRUE(asksForLogin());
    EXPECT_FALSE(findText("手机:123****") || findText("12.5元")) << "the login has ended";
}

TEST_F(MeTabTest, ATokenThatIsRenewedMeanwhileCostsNoBalance)
{
    start();
    for (const bool isOldRefused : {false, true}) {
        if (isOldRefused)
            service.failOnce(profile, Failure::error(session::notSignedIn, ""));
        const QString balance = isOldRefused ? "13.5" : "12.5";
        service.failOnce(profile,
                         Failure::answer({{"err_msg", "success"}, {"results", QJsonObject{{"balance", balance}}}}));
        settings.set(keys::picChange, 1);
        delegate.customTab->select(0);
        delegate.customTab->select(2);
        settings.set(keys::token, "renewed for " + balance);
        settle();
        EXPECT_TRUE(findText(balance + "元"));
    }
}

TEST_F(MeTabTest, TheNextStudentFindsNothingOfTheLast)
{
    start();
    settings.set(keys::picChange, 1);
    service.failOnce(profile, Failure::slow(300)); // it comes when the student has left
    delegate.customTab->select(0);
    delegate.customTab->select(2);
    session::forget();
    visitAgain();
    ASSERT_TRUE(asksForLogin());
    signIn("13800000002");
    settings.set(keys::uid, "10002");
    settings.set(keys::bLogin, 1);
    service.fail(profile, Failure::error(7, "not now"));
    window.top()->dismiss();
    settle();
    EXPECT_TRUE(findText("--元")) << "nobody has told the balance";
    EXPECT_FALSE(findText("林晓雨"));
}

TEST_F(MeTabTest, TheDailySignInCountsWhenTheServiceSaysSo)
{
    start();
    service.failOnce("/user/sign/insert_sign", Failure::error(7, "活动已结束"));
    touch({"签到"});
    EXPECT_EQ(hints::current(), "活动已结束");
    touch({"签到"});
    EXPECT_TRUE(findText("已签到"));
    EXPECT_EQ(settings.text(keys::sign_status), "1");
    settings.set(keys::sign_day, QDate::currentDate().addDays(-1).toString(Qt::ISODate));
    visitAgain();
    EXPECT_TRUE(findText("签到"));
}

}
