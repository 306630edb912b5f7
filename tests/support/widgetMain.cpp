#include "platform/base/Folders.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QFontDatabase>
#include <QStandardPaths>
#include <QTemporaryDir>

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    QStandardPaths::setTestModeEnabled(true);
    static const QTemporaryDir home; // tests run side by side; it outlives the settings, which are written last
    folders::setRoot(home.path());
    // No display is needed, not even to list the tests.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    // The first window has another thread read the fonts, which looks at the environment while a test may change it.
    QFontDatabase::families();
    return RUN_ALL_TESTS();
}
