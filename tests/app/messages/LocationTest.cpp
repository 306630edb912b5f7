#include "app/chat/location/LocationViewController.h"
#include "app/chat/location/MapView.h"
#include "platform/ui/Theme.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"

#include <QSignalSpy>
#include <QTest>

namespace {

class Location : public AppTest, public testing::WithParamInterface<QSize>
{
protected:
    Location()
    {
        theme::setAnimated(false);
        service.configureClient();
        window.resize(GetParam());
        window.setRoot(stack);
        window.show();
    }

    MapView *open(LocationViewController *screen)
    {
        stack->push(screen);
        return screen->findChild<MapView *>();
    }

    static bool maySend() { return findText("发送")->isEnabled(); }

    // Only tiles have white in them.
    static bool isDrawn(MapView *map)
    {
        const QImage picture = map->grab().toImage();
        for (int y = 0; y < picture.height(); y += 50)
            for (int x = 0; x < picture.width(); x += 50)
                if (picture.pixelColor(x, y) == theme::background)
                    return false;
        return true;
    }

    NavigationController *stack = new NavigationController(new ViewController);
};

TRY_AT_EVERY_SIZE(Location);

TEST_P(Location, WithoutAPositionTheStudentMovesTheMapUnderThePin)
{
    configuration::set("position", "none");
    auto *screen = new LocationViewController;
    const QSignalSpy sent(screen, &LocationViewController::sendLocationLatitude);
    MapView *map = open(screen);
    ASSERT_TRUE(waitFor([] { return findText("拖动地图，选择要发送的位置"); }));
    EXPECT_FALSE(maySend());

    drag(map, {200, 100}, {100, 200});
    ASSERT_TRUE(waitFor([&] { return maySend() && isDrawn(map); }));
    savePicture(window, QString("LocationViewController-%1").arg(window.width()));
    tapText("发送");
    ASSERT_EQ(sent.size(), 1);
    EXPECT_NEAR(sent[0][0].toDouble(), 39.96329, 0.00005); // a hundred points north and east
    EXPECT_NEAR(sent[0][1].toDouble(), 116.32429, 0.00005);
    EXPECT_NE(sent[0][2], "");
    EXPECT_EQ(stack->screens().size(), 1);
}

TEST_P(Location, APlaceIsNeverSentUnderTheNameOfAnother)
{
    configuration::set("position", "30.25,120.125");
    MapView *map = open(new LocationViewController);
    ASSERT_TRUE(waitFor(maySend));
    EXPECT_EQ(service.requests("/map/reverse").last()["lat"], "30.250000");

    service.fail("/map/reverse", service::Failure::status(500));
    drag(map, {200, 100}, {100, 200});
    EXPECT_FALSE(maySend());
    ASSERT_TRUE(waitFor([] { return findText("没有查到这里的地名，请移动地图再试"); }));
    EXPECT_FALSE(maySend());
}

TEST_P(Location, TwoFingersZoomAroundTheMiddle)
{
    configuration::set("position", "none");
    MapView *map = open(new LocationViewController);
    const auto degreesOfADrag = [map] {
        const double before = map->centre().longitude;
        drag(map, {200, 100}, {100, 100});
        return map->centre().longitude - before;
    };
    const double far = degreesOfADrag();
    const Coordinate middle = map->centre();
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    auto fingers = QTest::touchEvent(&window, screen.get(), false);
    fingers.press(7, {140, 100}, map).commit();
    fingers.stationary(7).press(8, {180, 100}, map).commit();
    for (const int spread : {10, 20, 30, 40, 50, 60}) {
        fingers.move(7, {140 - spread, 100}, map).stationary(8).commit(); // a screen tells of each by itself
        fingers.stationary(7).move(8, {180 + spread, 100}, map).commit();
    }
    fingers.release(7, {80, 100}, map).release(8, {240, 100}, map).commit();
    EXPECT_EQ(map->centre().longitude, middle.longitude);
    EXPECT_NEAR(far / degreesOfADrag(), 4, 0.01);
    EXPECT_TRUE(waitFor(maySend));
}

TEST_P(Location, APeersPlaceIsShownWhateverItsNumbers)
{
    MapView *map = open(new LocationViewController({0, 180}, "<b>市图书馆</b>"));
    EXPECT_TRUE(waitFor([&] { return isDrawn(map); }));
    EXPECT_TRUE(findText("<b>市图书馆</b>"));
    EXPECT_FALSE(findText("发送"));
    for (const Coordinate odd : {Coordinate{1e300, -1e300}, {-90, 720}, {NAN, INFINITY}}) {
        map = open(new LocationViewController(odd));
        map->grab();
        EXPECT_LE(std::abs(map->centre().latitude), 86);
        EXPECT_LE(std::abs(map->centre().longitude), 180);
    }
    EXPECT_TRUE(service.requests("/map/reverse").isEmpty());
}

}
