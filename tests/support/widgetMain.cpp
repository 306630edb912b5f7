#include "platform/base/Folders.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QFontDatabase>
#include <QStandardPaths>
#include <QTemporaryDir>

namespace {

// Without a display nobody gives the focus back to the window below one that closes, as every desktop does.
class WindowManager : public QObject
{
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (event->type() == QEvent::Hide && object->isWidgetType() && static_cast<QWidget *>(object)->isWindow())
            QMetaObject::invokeMethod(this, &WindowManager::giveFocus, Qt::QueuedConnection);
        return false;
    }

    void giveFocus()
    {
        for (QWidget *window : QApplication::topLevelWidgets())
            if (!QApplication::activeWindow() && window->isVisible() && !window->isMinimized())
                window->activateWindow();
    }
};

}

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    QStandardPaths::setTestModeEnabled(true);
    static const QTemporaryDir home; // tests run side by side; it outlives the settings, which are written last
    folders::setRoot(home.path());
    // No display is needed, not even to list the tests.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    // Whoever runs the tests may lock the screen meanwhile.
    for (const char *bus : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"})
        qputenv(bus, "unix:path=" + home.filePath("no-bus").toUtf8());
    QApplication application(argc, argv);
    WindowManager manager;
    application.installEventFilter(&manager);
    // The first window has another thread read the fonts, which looks at the environment while a test may change it.
    QFontDatabase::families();
    return RUN_ALL_TESTS();
}
