#include <gmock/gmock.h>

#include <QApplication>
#include <QStandardPaths>

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    QStandardPaths::setTestModeEnabled(true);
    QApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
