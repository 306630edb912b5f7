#include "app/shell/AppDelegate.h"
#include "platform/ui/Window.h"

#include <QApplication>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    application.setApplicationName("tovani");
    application.setApplicationVersion("1.0.0");
    Window window;
    AppDelegate delegate(window);
    delegate.didFinishLaunchingWithOptions();
    return application.exec();
}
