// Ten lessons with the local teacher in the real screens: the time from "teacher found" to the first slide and the
// first sound, the window's frames, processor time, and what the process holds after the first
// lesson and after the last. The local service and its classroom server run in this process too, and count.

#include "app/common/VUDFileHelper.h"
#include "app/net/SocketManager.h"
#include "app/shell/AppDelegate.h"
#include "app/shell/CustomViewController.h"
#include "app/tutoring/question/FindTeacherVC.h"
#include "app/tutoring/room/BillingInfoVC.h"
#include "app/tutoring/room/OTORealTimeVC.h"
#include "bench/running.h"
#include "classroom/ui/documents/BKDocPageDrawingView.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/device/MediaDevices.h"
#include "platform/device/StandIns.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"
#include "service/LocalService.h"
#include "service/tutoring/Lessons.h"

#include <QApplication>
#include <QTemporaryDir>

#include <cstdio>

#include <malloc.h>

namespace {

QElapsedTimer sinceStart;
std::atomic<qint64> found, firstSlide, firstSound;

void note(std::atomic<qint64> &first)
{
    qint64 none = 0;
    first.compare_exchange_strong(none, sinceStart.elapsed());
}

/// Notes the first sight of the room and of a slide, and how long each frame and each other event takes.
struct Client : QApplication {
    using QApplication::QApplication;

    bool notify(QObject *object, QEvent *event) override
    {
        if (QThread::currentThread() != thread())
            return QApplication::notify(object, event);
        const QEvent::Type type = event->type();
        if (type == QEvent::ParentChange && qobject_cast<OTORealTimeVC *>(object))
            note(found);
        if (type == QEvent::Paint && dynamic_cast<BKDocPageDrawingView *>(object))
            note(firstSlide);
        bool isTaken = false;
        ++depth;
        const double time = milliseconds([&] { isTaken = QApplication::notify(object, event); });
        if (--depth == 0)
            (type == QEvent::UpdateRequest ? frames : others).push_back(time);
        return isTaken;
    }

    int depth = 0;
    std::vector<double> frames, others;
};

void runUntil(const std::function<bool()> &holds)
{
    for (const QDeadlineTimer patience(60000); !holds(); runFor(5))
        if (patience.hasExpired())
            qFatal("The lesson does not go on.");
}

void watchLesson(Client &client, int seconds)
{
    client.frames = client.others = {};
    const double before = processorSeconds(RUSAGE_SELF);
    runFor(seconds * 1000);
    print("painting", client.frames);
    print("heartbeats and other events", client.others);
    std::printf("processor: %.0f %% of a core\n", 100 * (processorSeconds(RUSAGE_SELF) - before) / seconds);
}

}

int main(int argc, char **argv)
{
    mallopt(M_ARENA_MAX, 2); // as the client does
    Client application(argc, argv);
    static const QTemporaryDir home;
    folders::setRoot(home.path());
    LocalService service;
    if (const auto failure = service.startClassroom())
        qFatal("%s", qPrintable(*failure));
    service.configureClient();
    configuration::set("classroomLog", "");
    device::setMediaDevices(false, true);
    device::StandIns::listen([](std::span<const std::int16_t> piece) {
        if (std::ranges::max(piece) > 1000)
            note(firstSound);
    });
    VUDFileHelper::userDefaults().set(keys::token, service.signIn("13800000001"));
    VUDFileHelper::userDefaults().set(keys::uid, "10001");
    VUDFileHelper::userDefaults().set(keys::school_s, true); // or the home page would ask for it

    Window window;
    AppDelegate delegate(window);
    delegate.customTab = new CustomViewController(&window);
    delegate.showTabs();
    auto *stack = static_cast<NavigationController *>(delegate.customTab->screen(0));
    window.show();
    sinceStart.start();

    for (int lesson = 1; lesson <= 10; ++lesson) {
        found = firstSlide = firstSound = 0;
        runUntil([] { return SocketManager::defaultSocketManager().isLoginSocket; });
        stack->push(new FindTeacherVC({"question.jpg", "190", "1"}), false);
        runUntil([] { return firstSlide && firstSound; });
        if (lesson == 1)
            watchLesson(application, argc > 1 ? std::atoi(argv[1]) : 60);
        service.withLessons([](service::Lessons &lessons) { lessons.of("10001")->settle(); });
        runUntil([&] { return stack->find<BillingInfoVC>(); });
        stack->popToRoot(false);
        runFor(1000);
        std::printf("lesson %2d  first slide %4lld ms, first sound %4lld ms; then %s\n", lesson, firstSlide - found,
                    firstSound - found, qPrintable(holdings()));
        application.frames = application.others = {};
    }
}
