#include "platform/base/Folders.h"

#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QStandardPaths>
#include <QTemporaryDir>

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    QStandardPaths::setTestModeEnabled(true);
    static const QTemporaryDir home; // tests run side by side; it outlives the settings, which are written last
    folders::setRoot(home.path());
    QCoreApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
