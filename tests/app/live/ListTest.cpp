#include "app/live/LiveShare.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/lists/ListView.h"
#include "tests/app/live/LiveTest.h"

using service::Failure;

namespace {

constexpr char listPath[] = "/weike/weike/getDirectRoomList";

class LiveList : public LiveTest
{
protected:
    QString lastAsked() const
    {
        const service::Request request = service.requests(listPath).last();
        return QStringList{request["type"], request["area_id"], request["page"], request["size"]}.join(' ');
    }
};

}

TEST_F(LiveList, ShowsEachTabAndFiltersIt)
{
    openList();
    EXPECT_TRUE(sees("二次函数压轴题怎么想") && isLoaded());
    EXPECT_EQ(lastAsked(), "1 0 2 10");

    tapText("直播预告");
    EXPECT_TRUE(sees("开播:待定"));
    QTest::qWait(200);
    savePicture(window, "live-list-announced");
    tapText("寒假预习专场");
    EXPECT_FALSE(window.isLandscape());

    tapText("直播回放");
    ASSERT_TRUE(isLoaded());
    tapText("筛选");
    savePicture(window, "live-list-filter");
    tapText("全国卷Ⅰ");
    EXPECT_TRUE(sees("全国卷Ⅰ理科数学解读") && isLoaded());
    EXPECT_FALSE(findText("北京卷英语阅读技巧"));
    EXPECT_EQ(lastAsked(), "2 1 2 10");

    tapText("正在直播");
    EXPECT_TRUE(sees("敬请期待哦~"));
    savePicture(window, "live-list-empty");
}

TEST_F(LiveList, FailedPageIsAskedForAgainAndFailedTabShowsNoOldCards)
{
    auto *list = openList()->findChild<ListView *>();
    for (const Failure &failure : {Failure::status(500), Failure::error(1000, "no")}) {
        service.failOnce(listPath, failure);
        hints::hide();
        list->endReached();
        ASSERT_TRUE(isLoaded());
        EXPECT_EQ(lastAsked(), "1 0 2 10");
    }
    hints::hide();
    EXPECT_TRUE(findText("二次函数压轴题怎么想"));

    service.failOnce(listPath, Failure::error(1000, "no"));
    tapText("直播回放");
    ASSERT_TRUE(isLoaded());
    EXPECT_FALSE(findText("二次函数压轴题怎么想"));
}

TEST_F(LiveList, OneSpinnerSaysThatAPageIsOnItsWay)
{
    const auto spinners = [this] {
        return std::ranges::count_if(window.findChildren<Spinner *>(), &QWidget::isVisible);
    };
    service.fail(listPath, Failure::error(1000, "no"));
    auto *list = openList()->findChild<ListView *>();
    EXPECT_EQ(spinners(), 0);
    service.fail(listPath, Failure::slow(300));
    drag(list, {100, 50}, {100, 350});
    EXPECT_EQ(spinners(), 1);
    tapText("直播回放");
    EXPECT_EQ(spinners(), 1);
    EXPECT_TRUE(sees("北京卷英语阅读技巧"));
}

TEST_F(LiveList, ATapOpensItsClassWhileTheListIsAskedForAnew)
{
    auto *list = openList();
    const QPoint card(100, 200);
    QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, card);
    list->viewWillAppear();
    ASSERT_TRUE(isLoaded());
    QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, card);
    EXPECT_NE(stack->top(), list);
}

TEST_F(LiveList, LateReplyOfAnEarlierTabIsDropped)
{
    openList();
    service.failOnce(listPath, Failure::slow(400));
    auto *announced = qobject_cast<QAbstractButton *>(findText("直播预告"));
    tapText("直播回放");
    ASSERT_TRUE(waitFor([&] { return service.requests(listPath).size() == 2; }));
    announced->click();
    EXPECT_TRUE(sees("寒假预习专场"));
    QTest::qWait(600);
    EXPECT_TRUE(findText("寒假预习专场"));
}

TEST(LiveShare, LinksToTheSharePage)
{
    configuration::set("liveSharePage", "https://site/live/share");
    const QVariantMap item{{"subject_name", "数学"},
                           {"publish_uid", "王%3"},
                           {"title", "全国卷"},
                           {"play_url", "rtmp://lssplay.rtmp/lssplay/7?a=b"},
                           {"replay_url", "http://lssplay/7.mp4"}};
    const sharing::Content live = liveShare::ofLive(item), replay = liveShare::ofReplay(item);
    EXPECT_EQ(live.text, "数学名师王%3带你解读2016全国卷试题， 提分秘籍，点击观看... ");
    EXPECT_EQ(live.title, "2016全国卷高考直播课");
    EXPECT_EQ(live.address, "https://site/live/share?hlsUrl=http://hlsplay.http/hlsplay/7?a=b.m3u8");
    EXPECT_EQ(replay.title, "2016全国卷视频解读课");
    EXPECT_EQ(replay.address, "https://site/live/share?hlsUrl=http://lssplay/7.mp4");
}
