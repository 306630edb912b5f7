#include "platform/device/StayAwake.h"
#include "tests/platform/device/Desktop.h"
#include "tests/support/Screen.h"

#include <QSignalSpy>

TEST(StayAwake, LetsTheScreenSleepAgainAndTellsOfALockAndOfItsEnd)
{
    Desktop saver("/org/freedesktop/ScreenSaver", "org.freedesktop.ScreenSaver");
    auto awake = std::make_unique<StayAwake>();
    const QSignalSpy interrupted(awake.get(), &StayAwake::interrupted), resumed(awake.get(), &StayAwake::resumed);
    for (const auto &[isLocked, told] : {std::pair(true, &interrupted), {false, &resumed}})
        EXPECT_TRUE(waitFor([&] {
            saver.tell("ActiveChanged", {isLocked});
            return told->size() == 1;
        }));
    EXPECT_EQ(interrupted.size(), 1);
    awake.reset();
    EXPECT_TRUE(waitFor([&] { return saver.calls() == QStringList{"Inhibit Tovani", "UnInhibit 7"}; }));

    std::make_unique<StayAwake>().reset(); // before the desktop has answered
    EXPECT_TRUE(waitFor([&] { return saver.calls().count("UnInhibit 7") == 2; }));
}
