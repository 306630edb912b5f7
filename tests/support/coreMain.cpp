#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QStandardPaths>

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    QStandardPaths::setTestModeEnabled(true);
    QCoreApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
