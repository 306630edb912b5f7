#include "platform/device/StayAwake.h"
#include "tests/platform/device/Desktop.h"
#include "tests/support/Screen.h"

TEST(StayAwake, LetsTheScreenSleepAgain)
{
    Desktop saver("/org/freedesktop/ScreenSaver", "org.freedesktop.ScreenSaver");
    auto awake = std::make_unique<StayAwake>();
    awake.reset();
    EXPECT_TRUE(waitFor([&] {
        return saver.calls().filter("Inhibit") == QStringList{"Inhibit Tovani", "UnInhibit 7"};
    }));

    std::make_unique<StayAwake>().reset(); // before the desktop has answered
    EXPECT_TRUE(waitFor([&] { return saver.calls().count("UnInhibit 7") == 2; }));
}
