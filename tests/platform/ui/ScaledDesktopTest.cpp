#include "platform/ui/Theme.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Window.h"

#include <gmock/gmock.h>

#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QScreen>
#include <QTest>
#include <QWindow>
#include <QtGui/private/qhighdpiscaling_p.h>
#include <qpa/qplatformscreen.h>
#include <qpa/qwindowsysteminterface.h>

TEST(ScaledDesktop, ARoundPictureIsSeenOnceAndWhole)
{
    QPixmap halves(80, 80);
    halves.fill(Qt::red);
    QPainter(&halves).fillRect(40, 0, 40, 80, Qt::blue);
    halves.setDevicePixelRatio(2);
    PictureView view;
    view.resize(40, 40);
    view.setRadius(20);
    view.setPicture(halves);
    const QImage seen = view.grab().toImage();
    EXPECT_EQ(seen.pixelColor(seen.width() * 18 / 40, seen.height() / 2), Qt::red);
    EXPECT_EQ(seen.pixelColor(seen.width() * 22 / 40, seen.height() / 2), Qt::blue);
}

TEST(ScaledDesktop, TheWindowOpensNoHigherThanTheScreen)
{
    EXPECT_LT(Window::usualSize().height(), QGuiApplication::primaryScreen()->availableSize().height());
}

class SecondScreen : public QPlatformScreen
{
public:
    QRect geometry() const override { return {800, 0, 800, 800}; }
    int depth() const override { return 32; }
    QImage::Format format() const override { return QImage::Format_RGB32; }
};

// Where the main screen is pulled out, only another one may be left to tell of the scale.
TEST(ScaledDesktop, TheWindowTakesItsUsualSizeAtAnotherScaleThatAnyScreenTells)
{
    Window window;
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    auto *second = new SecondScreen;
    QWindowSystemInterface::handleScreenAdded(second);
    const double scale = window.devicePixelRatioF();
    for (const double next : {scale * 2, scale}) {
        QHighDpiScaling::setGlobalFactor(next);
        emit second->screen()->geometryChanged(second->geometry());
        QCoreApplication::processEvents();
        EXPECT_EQ(window.size(), Window::usualSize()) << next;
        EXPECT_EQ(window.windowHandle()->size(), Window::usualSize()) << next;
    }
    QWindowSystemInterface::handleScreenRemoved(second);
}

// Qt shows a minimised window that takes another size.
TEST(ScaledDesktop, AMinimisedWindowTakesItsUsualSizeOnceItIsSeenAgain)
{
    Window window;
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    const double scale = window.devicePixelRatioF();
    const QSize before = window.size();
    window.showMinimized();
    QHighDpiScaling::setGlobalFactor(scale * 2);
    emit window.screen()->geometryChanged(window.screen()->geometry());
    QCoreApplication::processEvents();
    EXPECT_EQ(window.size(), before);
    window.showNormal();
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.size() == Window::usualSize(); }));
    QHighDpiScaling::setGlobalFactor(scale);
}

// As when a laptop at 200 % is closed beside a monitor at 100 %.
TEST(ScaledDesktop, TheWindowTakesItsUsualSizeAlsoWhenALowerScreenHasCutItAndHearsLateOfTheScale)
{
    QScreen *screen = QGuiApplication::primaryScreen();
    const QRect original = screen->handle()->geometry();
    const double scale = screen->devicePixelRatio();
    const auto tell = [=](QRect room) { QWindowSystemInterface::handleScreenGeometryChange(screen, room, room); };
    QHighDpiScaling::setGlobalFactor(scale * 2);
    tell({0, 0, 1600, int(1600 * scale)});
    QCoreApplication::processEvents();
    Window window;
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    window.resize(window.width(), 450);
    QHighDpiScaling::setGlobalFactor(scale);
    for (const int height : {500, 800})
        tell({0, 0, 1600, int(height * scale)});
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.size() == QSize(375, 667); }));
    tell(original);
}

TEST(ScaledDesktop, LinesAreEquallyThickWhereverTheyStand)
{
    constexpr int lines = 20, distance = 7;
    for (const double scale : {1.0, 1.25, 1.5, 2.0}) {
        QImage screen(QSize(4, lines * distance) * scale, QImage::Format_RGB32);
        screen.setDevicePixelRatio(scale);
        screen.fill(Qt::white);
        QPainter painter(&screen);
        for (int line = 0; line < lines; ++line)
            theme::paintLine(painter, {0, line * distance, 4, 1}, Qt::black);
        painter.end();

        QList<int> thick;
        for (int y = 0, before = false; y < screen.height(); ++y) {
            const bool isLine = screen.pixelColor(0, y) == Qt::black;
            if (isLine && !before)
                thick.append(0);
            if (isLine)
                ++thick.last();
            before = isLine;
        }
        EXPECT_THAT(thick, testing::AllOf(testing::SizeIs(lines), testing::Each(int(scale)))) << scale;
    }
}
