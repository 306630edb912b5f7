#include "app/live/LiveListViewController.h"
#include "app/shell/AppDelegate.h"
#include "platform/base/Folders.h"
#include "platform/base/HomeLock.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QJsonDocument>

#include <cstdio>

#include <malloc.h>
#include <unistd.h>

int main(int argc, char **argv)
{
    // Else each thread keeps to itself what it has freed: some fifty megabytes after an hour of lessons and classes.
    mallopt(M_ARENA_MAX, 2);
    // Where Qt has both, it takes Wayland, by which no program comes to the front or learns that it is minimised.
    constexpr char platform[] = "QT_QPA_PLATFORM";
    const bool isFree = qEnvironmentVariableIsEmpty(platform);
    if (isFree)
        qputenv(platform, "xcb;wayland");
    QApplication application(argc, argv);
    if (isFree)
        qunsetenv(platform); // the programs that it starts choose for themselves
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

    static HomeLock home(folders::library()); // it outlives whatever still writes at the end
    Window window;
    std::unique_ptr<AppDelegate> delegate;
    QObject::connect(&home, &HomeLock::taken, &window, [&] {
        delegate = std::make_unique<AppDelegate>(window);
        delegate->didFinishLaunchingWithOptions(push);
        if (!push.isEmpty())
            delegate->pushHandler.receiveNotificationDo(push, true);
        if (options.isSet("publish")) {
            auto *lives = new LiveListViewController; // the home tab owns it
            delegate->showTabs();
            delegate->showHome(lives);
            lives->zhibo();
            lives->publishLive();
        }
    });
    QObject::connect(&home, &HomeLock::waiting, &window, [&] {
        window.show();
        hints::showProgress(text("client.looking"), &home);
    });
    QObject::connect(&home, &HomeLock::refused, &window, [&] {
        std::fprintf(stderr, "A client is running here already. Close it, or set TOVANI_HOME to another folder.\n");
        hints::endProgress(&home);
        window.show();
        Alert{.message = text("client.running"), .chosen = [](int, const QStringList &) { QApplication::quit(); }}
            .show();
    });
    // What this client still knows must not get among what the other one writes. A new start tells the student.
    QObject::connect(&home, &HomeLock::lost, &window, [&] {
        close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC); // or the browser's processes would live on
        execv("/proc/self/exe", argv);
    });
    // What the student has just handed in may still be on its way.
    QObject::connect(&application, &QGuiApplication::lastWindowClosed, &home, &HomeLock::letNextWait);
    home.take();
    const int result = application.exec();
    return delegate ? result : 1;
}
