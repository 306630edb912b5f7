#include "app/home/ADRotateView.h"
#include "app/home/NoticeView.h"
#include "app/session/Notifications.h"
#include "app/session/ServiceManager.h"
#include "app/shell/CustomViewController.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/Theme.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/shell/ShellTest.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QTest>
#include <QTimer>

#include <numbers>

namespace {

using service::Failure;

const QString noticesPath = "/optimize/optimize/fragList";
const QString tutoringPath = "/version_permissions/getVersion";

QJsonObject json(const QByteArray &text) { return QJsonDocument::fromJson(text).object(); }

class HomeTest : public ShellTest
{
protected:
    // Shows the home page. The service has no notice unless the test brings one.
    void start(const QByteArray &notices = "[]")
    {
        settings.remove(keys::currentDay);
        service.fail(noticesPath,
                     Failure::answer(json(R"({"err_no": 0, "results": {"jump_banner": )" + notices + "}}")));
        if (!delegate.customTab)
            delegate.customTab = new CustomViewController(&window);
        device::setCameraAllowed(true);
        window.show();
        delegate.showNewTabs();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        settle();
    }

    ADRotateView *menu() const { return delegate.customTab->findChild<ADRotateView *>(); }
    NavigationController &stack() const { return *static_cast<NavigationController *>(delegate.customTab->screen(0)); }
    QString rightPicture() const { return stack().screens()[0]->navigationItem().right->picture; }

    // What a touch has led to.
    QString outcome() const
    {
        if (window.top() != delegate.customTab)
            return "login";
        return stack().screens().size() > 1 ? "opened" : "home";
    }
};

// Where the items stand around the centre, in degrees, clockwise from the right.
QList<int> angles(const ADRotateView &menu)
{
    QList<int> angles;
    for (const auto *item : menu.findChildren<ADItem *>()) {
        const QPointF way = QRectF(item->geometry()).center() - QRectF(menu.rect()).center();
        angles.append((qRound(std::atan2(way.y(), way.x()) * 180 / std::numbers::pi) + 360) % 360);
    }
    return angles;
}

MATCHER_P(AboutEach, expected, "")
{
    for (int index = 0; index < expected.size(); ++index)
        if (std::abs(arg[index] - expected[index]) > 1)
            return false;
    return arg.size() == expected.size();
}

TEST_F(HomeTest, TheMenuTurnsUnderAFingerAndRestsOnItsPlaces)
{
    start();
    EXPECT_THAT(angles(*menu()), AboutEach(QList{342, 54, 126, 198, 270}));
    const QPoint middle = menu()->rect().center();
    drag(menu(), middle + QPoint(120, 0), middle + QPoint(110, 50));
    EXPECT_THAT(angles(*menu()), AboutEach(QList{54, 126, 198, 270, 342}));
    EXPECT_EQ(outcome(), "home") << "a turn is no tap";

    theme::setAnimated(true);
    fling(menu(), middle + QPoint(110, 50), middle + QPoint(-110, 50));
    EXPECT_TRUE(menu()->isTurning());
    const auto isOnAPlace = [](int angle) { return (angle + 19) % 72 <= 2; };
    EXPECT_TRUE(waitFor([&] { return !menu()->isTurning(); }));
    EXPECT_THAT(angles(*menu()), testing::Each(testing::Truly(isOnAPlace)));
}

TEST_F(HomeTest, HomeworkAndTutoringAreForStudentsWhoAreSignedIn)
{
    struct Case {
        const char *item;
        const char *stranger;
    };
    for (const auto &[item, stranger] : {Case{"练与测", "opened"},
                                         {"听力突破", "opened"},
                                         {"名著阅读", "opened"},
                                         {"我的作业", "login"},
                                         {"直播课", "opened"}}) {
        start();
        ASSERT_TRUE(tapText(item));
        EXPECT_EQ(outcome(), stranger) << item;
    }
    start();
    tap(menu());
    EXPECT_EQ(outcome(), "login");
    EXPECT_TRUE(service.requests(tutoringPath).isEmpty());

    signIn();
    start();
    ASSERT_TRUE(tapText("我的作业"));
    EXPECT_EQ(outcome(), "opened");
}

TEST_F(HomeTest, TutoringOpensWhenTheServiceSaysSo)
{
    signIn();
    struct Case {
        Failure reply;
        const char *outcome;
        const char *text;
    };
    const auto ios = [](const char *state) {
        return Failure::answer(json(R"({"err_no": 0, "results": {"time": "18:00 开放", "set": ["195"], "ios": )"
                                    + QByteArray(state) + "}}"));
    };
    for (const auto &[reply, expected, text] : {
             Case{ios(R"({"open_type": "1", "tutor_version": 1})"), "opened", ""},
             {ios(R"({"open_type": 0, "tutor_version": 1})"), "home", "18:00 开放"},
             {ios(R"({"open_type": 1, "tutor_version": 2})"), "home", "立即升级"},
             {ios("null"), "home", "18:00 开放"},
             {Failure::error(2100, "请重新登录"), "login", ""},
             {Failure::error(1000, "稍后再试"), "home", ""},
             {Failure::cut(), "home", ""},
         }) {
        start();
        service.fail(tutoringPath, reply);
        tap(menu());
        settle();
        EXPECT_EQ(outcome(), expected) << text;
        EXPECT_TRUE(*text == 0 || findText(text)) << text;
        EXPECT_FALSE(findText("请稍候..."));
        if (QWidget *button = findText("我知道了") ? findText("我知道了") : findText("关闭"))
            tap(button);
    }
    EXPECT_EQ(ServiceManager::defaultServiceManager().banIDArray, QStringList{"195"});
}

TEST_F(HomeTest, AForbiddenCameraStaysClosedAndSaysWhereToAllowIt)
{
    signIn();
    start();
    device::setCameraAllowed(false);
    tap(menu());
    settle();
    device::setCameraAllowed(true);
    EXPECT_TRUE(findText("去设置"));
    EXPECT_EQ(outcome(), "home");
}

TEST_F(HomeTest, OtherScreensMayAskItToOpenSomething)
{
    Notifications &notifications = Notifications::instance();
    struct Case {
        std::function<void()> ask;
        const char *stranger;
    };
    for (const auto &[ask, stranger] : {Case{[&] { emit notifications.PresentView(); }, "login"},
                                        {[&] { emit notifications.PresentViewPaper(); }, "opened"},
                                        {[&] {
                                             emit notifications.jPushMsg({{"id", 9001}});
                                         },
                                         "opened"}}) {
        start();
        ask();
        settle();
        EXPECT_EQ(outcome(), stranger);
    }
}

TEST_F(HomeTest, ANoticeOpensWebAddressesOnly)
{
    struct Case {
        const char *notice;
        const char *outcome;
    };
    for (const auto &[notice, expected] : {
             Case{R"([{"url": "SERVICE/pages/plan.html", "share_content": {"head_img": ""}, "version_code": ""}])",
                  "opened"},
             {R"([{"url": "SERVICE/pages/plan.html"}])", "opened"},
             {R"([{"url": "javascript:void 0"}])", "home"},
             {R"([{"url": "file:///etc/passwd", "share_content": {"head_img": ""}, "version_code": "9.0"}])", "home"},
             {R"([{"img": null}])", "home"},
             {R"([null])", "home"},
         }) {
        start(QByteArray(notice).replace("SERVICE", service.address().toUtf8()));
        QWidget *card = nullptr;
        ASSERT_TRUE(waitFor([&] { return (card = window.findChild<QWidget *>("notice")); })) << notice;
        tap(card);
        EXPECT_EQ(outcome(), expected) << notice;
        EXPECT_TRUE(waitFor([&] { return !window.findChild<QWidget *>("notice"); }));
    }
}

TEST_F(HomeTest, EscapeSendsANoticeAwayUnopened)
{
    start(R"([{"url": "http://example.org/"}])");
    ASSERT_TRUE(waitFor([&] { return window.findChild<QWidget *>("notice"); }));
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(outcome(), "home");
    EXPECT_TRUE(waitFor([&] { return !window.findChild<QWidget *>("notice"); }));
}

TEST_F(HomeTest, ANoticeComesAfterWhateverIsTold)
{
    const std::pair<std::function<void()>, std::function<void()>> things[] = {
        {[] { Alert{.message = "您的账号已在其他设备上登录"}.show(); }, [] { tapText("确定"); }},
        {[this] { stack().top()->showHud("请稍候…"); }, [this] { stack().top()->hideHud(); }},
        // Else its tap would go on under the notice.
        {[this] {
             QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, {5, 100});
         },
         [this] {
             QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, {5, 100});
         }},
    };
    const auto hasCome = [this] { return window.findChild<QWidget *>("notice"); };
    for (const auto &[tell, end] : things) {
        QTimer::singleShot(0, &window, tell);
        start(R"([{"url": "http://example.org/"}])");
        EXPECT_FALSE(waitFor(hasCome, 200));
        end();
        EXPECT_TRUE(waitFor(hasCome));
    }
}

TEST_F(HomeTest, ANoticeIsTappedOnlyWhereItStays)
{
    theme::setAnimated(true);
    start();
    int opened = 0;
    NoticeView::showInView({}, delegate.customTab, [&] { ++opened; });
    auto *card = window.findChild<QWidget *>("notice")->findChild<Panel *>();
    EXPECT_TRUE(waitFor([&] { return card->geometry().bottom() > 60; }));
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {window.width() / 2, 30});
    EXPECT_EQ(opened, 0);
    EXPECT_TRUE(waitFor([&] {
        tap(card);
        return opened == 1;
    }));
    theme::setAnimated(false);
}

TEST_F(HomeTest, AStartForAPushShowsNoNotice)
{
    delegate.isPushView = true;
    start(R"([{"url": "http://example.org/"}])");
    ASSERT_TRUE(waitFor([this] { return settings.contains(keys::currentDay); })) << "its turn has come";
    EXPECT_FALSE(window.findChild<QWidget *>("notice"));
}

TEST_F(HomeTest, AStudentWithoutASchoolIsAskedForIt)
{
    signIn();
    settings.set(keys::school_s, false);
    start(R"([{"url": "http://example.org/"}])");
    EXPECT_FALSE(window.findChild<QWidget *>("notice"));
    EXPECT_FALSE(tapText("练与测") && outcome() == "opened") << "there is only one way on";
    delegate.customTab->select(1);
    delegate.customTab->select(0);
    EXPECT_TRUE(findText("马上完善")) << "asked at every appearance";
    settings.set(keys::school_s, true);
    delegate.showNewTabs();
    EXPECT_FALSE(findText("马上完善")) << "the question went with its page";
    settings.set(keys::school_s, false);
    delegate.showNewTabs();
    ASSERT_TRUE(tapText("马上完善"));
    EXPECT_EQ(outcome(), "opened");
    EXPECT_FALSE(findText("马上完善"));
}

TEST_F(HomeTest, TheBellTellsOfUnreadPushes)
{
    start();
    EXPECT_EQ(rightPicture(), "tongzhi");
    settings.set(keys::notRead, true);
    emit Notifications::instance().notRead();
    EXPECT_EQ(rightPicture(), "icon-PushMsg5");
    settings.set(keys::notRead, false);
    emit Notifications::instance().read();
    EXPECT_EQ(rightPicture(), "tongzhi");
}

TEST_F(HomeTest, TheGuideLeadsToTheTabsOnce)
{
    settings.remove(keys::firstStart_1);
    delegate.didFinishLaunchingWithOptions();
    ASSERT_TRUE(tapText("每天进步一点点"));
    ASSERT_TRUE(tapText("难题拍一拍"));
    ASSERT_TRUE(tapText("名师就在身边"));
    EXPECT_NE(window.top(), delegate.customTab);
    EXPECT_FALSE(settings.boolean(keys::firstStart_1));
    ASSERT_TRUE(tapText("立即体验"));
    EXPECT_EQ(window.top(), delegate.customTab);
    EXPECT_TRUE(settings.boolean(keys::firstStart_1));
}

}
