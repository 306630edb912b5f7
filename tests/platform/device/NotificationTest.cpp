#include "platform/device/Notification.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/platform/device/Desktop.h"
#include "tests/support/Screen.h"

#include <QDBusArgument>
#include <QDialog>

TEST(Notification, StandsOnTheDesktopUntilItIsTappedOrTakenBack)
{
    Desktop desktop("/org/freedesktop/Notifications", "org.freedesktop.Notifications");
    const auto window = showScreen(new ViewController);
    QDialog files(window.get());
    files.open();
    window->showMinimized();
    int taps = 0;
    setBadgeNumber(3);
    showNotification("周子墨:<b>在吗", [&] { ++taps; });
    EXPECT_EQ(window->windowTitle(), "(3) Tovani") << "the number of unread messages";
    ASSERT_TRUE(waitFor([&] { return desktop.asked.size() == 1; }));
    EXPECT_EQ(desktop.asked[0].arguments()[4], "周子墨:&lt;b&gt;在吗");
    EXPECT_FALSE(findText("周子墨:<b>在吗"));
    EXPECT_TRUE(waitFor([&] {
        desktop.tell("ActionInvoked", {8u, "default"});
        desktop.tell("ActionInvoked", {7u, "default"});
        return taps == 1;
    }));
    EXPECT_FALSE(window->isMinimized());
    EXPECT_FALSE(files.isVisible()) << "it would lie over what the tap leads to";

    delete showNotification("第二条", [] {}, {.isUrgent = true});
    EXPECT_TRUE(waitFor([&] {
        return desktop.calls()
            == QStringList{"Notify Tovani", "CloseNotification 7", "Notify Tovani", "CloseNotification 7"};
    }));
    EXPECT_EQ(qdbus_cast<QVariantMap>(desktop.asked[2].arguments()[6])["urgency"], QVariant::fromValue<uchar>(2))
        << "else a program that fills the screen hides it";
}

TEST(Notification, WaitsNotLongForADesktopThatDoesNotAnswer)
{
    Desktop desktop("/org/freedesktop/Notifications", "org.freedesktop.Notifications");
    desktop.setAwake(false);
    const auto window = showScreen(new ViewController);
    showNotification("第一条", [] {});
    EXPECT_TRUE(waitFor([] { return findText("第一条"); }, 5000));
    int taps = 0;
    showNotification("第二条", [&] { ++taps; });
    EXPECT_TRUE(waitFor([] { return findText("第二条"); }, 500)) << "it has not answered yet";

    Desktop::bus().send(desktop.asked[0].createErrorReply(QDBusError::Failed, {}));
    desktop.setAwake(true);
    EXPECT_TRUE(waitFor([&] {
        desktop.tell("ActionInvoked", {7u, "default"});
        return taps > 0;
    })) << "nobody may have seen it in the window";
    EXPECT_TRUE(waitFor([] { return findText("第一条"); }));
    EXPECT_FALSE(findText(text("notification.more").arg(1))) << "what is refused after all is told already";
    EXPECT_TRUE(waitFor([&] {
        return desktop.calls() == QStringList{"Notify Tovani", "Notify Tovani", "CloseNotification 7"};
    }));
    showNotification("第三条", [] {});
    EXPECT_TRUE(waitFor([&] { return desktop.calls().size() == 4; }));
}

TEST(Notification, NoPressForACardThatHasGoneHitsWhatLiesBelow)
{
    int taps = 0;
    auto *screen = new ViewController;
    onTap(screen, [&] { ++taps; });
    const auto window = showScreen(screen);
    const auto tapsAt = [&](QPoint at) {
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, at);
        return std::exchange(taps, 0);
    };
    constexpr QPoint onCard(100, 80), besideIt(100, 300);
    const auto tell = [] {
        QObject *notice = showNotification("作业", [] {});
        EXPECT_TRUE(waitFor([] { return findText("作业"); }));
        return notice;
    };
    delete tell();
    EXPECT_EQ(tapsAt(onCard), 0);
    EXPECT_EQ(tapsAt(besideIt), 1);
    EXPECT_TRUE(waitFor([&] { return tapsAt(onCard) == 1; }));

    tell();
    drag(findText("作业"), {100, 10}, {100, 60});
    EXPECT_TRUE(waitFor([] { return !findText("作业"); }));
    EXPECT_EQ(tapsAt(onCard), 1) << "the student has put it away himself";
}
