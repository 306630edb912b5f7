#include "app/live/LiveListViewController.h"
#include "app/shell/AppDelegate.h"
#include "platform/base/Folders.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QJsonDocument>

#include <cstdio>

#include <malloc.h>

int main(int argc, char **argv)
{
    // Else each thread keeps to itself what it has freed: some fifty megabytes after an hour of lessons and classes.
    mallopt(M_ARENA_MAX, 2);
    QApplication application(argc, argv);
    application.setApplicationName("tovani");
    application.setApplicationVersion(TOVANI_VERSION);

    QCommandLineParser options;
    options.setApplicationDescription("The student client of the Tovani education service.");
    options.addHelpOption();
    options.addVersionOption();
    options.addOption(
        {"push", "Starts as if this push had been tapped, in JSON as the push network sends it.", "payload"});
    options.addOption({"publish", "Opens the publisher, which sends the camera and the microphone as a live class."});
    options.process(application);
    const QVariantMap push = QJsonDocument::fromJson(options.value("push").toUtf8()).toVariant().toMap();

    if (!folders::claim()) {
        std::fprintf(stderr, "A client is running here already. Close it, or set TOVANI_HOME to another folder.\n");
        return 1;
    }

    Window window;
    AppDelegate delegate(window);
    delegate.didFinishLaunchingWithOptions(push);
    if (!push.isEmpty())
        delegate.pushHandler.receiveNotificationDo(push, true);
    if (options.isSet("publish")) {
        auto *lives = new LiveListViewController; // the home tab owns it
        delegate.showTabs();
        delegate.showHome(lives);
        lives->zhibo();
        lives->publishLive();
    }
    return application.exec();
}
