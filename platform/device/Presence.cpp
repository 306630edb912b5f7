#include "platform/device/Presence.h"

#include "platform/base/Background.h"

#include <QDBusConnection>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusVariant>
#include <QEvent>
#include <QGuiApplication>
#include <QWidget>
#include <QWindow>

namespace {

enum class About { Saver, Session, Sleep };

struct Question {
    About about;
    const char *service, *path, *interface;
    const char *property = nullptr; // of a service that has no GetActive
};

constexpr char logind[] = "org.freedesktop.login1", properties[] = "org.freedesktop.DBus.Properties";

constexpr std::array questions{
    Question{About::Saver, "org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
             "org.freedesktop.ScreenSaver"},
    Question{About::Saver, "org.gnome.Shell.ScreenShield", "/org/gnome/ScreenSaver", "org.gnome.ScreenSaver"},
    Question{About::Saver, "org.gnome.ScreenSaver", "/org/gnome/ScreenSaver", "org.gnome.ScreenSaver"},
    Question{About::Session, logind, "/org/freedesktop/login1/session/self", "org.freedesktop.login1.Session",
             "LockedHint"},
    Question{About::Sleep, logind, "/org/freedesktop/login1", "org.freedesktop.login1.Manager", "PreparingForSleep"},
};

QDBusConnection busOf(const Question &question)
{
    return question.about == About::Saver ? QDBusConnection::sessionBus() : QDBusConnection::systemBus();
}

QDBusPendingCall ask(const Question &question)
{
    const auto &[about, service, path, interface, property] = question;
    QDBusMessage call = QDBusMessage::createMethodCall(service, path, property ? properties : interface,
                                                       property ? "Get" : "GetActive");
    if (property)
        call.setArguments({interface, property});
    call.setAutoStartService(false); // what another desktop has installed knows nothing of this one
    return busOf(question).asyncCall(call);
}

std::optional<bool> answerOf(const QDBusPendingCall &call)
{
    if (call.isError())
        return {};
    const QVariant answer = call.reply().arguments().value(0);
    const bool isProperty = answer.metaType() == QMetaType::fromType<QDBusVariant>();
    return (isProperty ? answer.value<QDBusVariant>().variant() : answer).toBool();
}

// Nothing when nobody has answered.
std::optional<bool> says(const std::vector<std::optional<bool>> &answers, About about)
{
    std::optional<bool> said;
    for (std::size_t i = 0; i < answers.size(); ++i)
        if (questions[i].about == about && answers[i])
            said = *answers[i] || said.value_or(false);
    return said;
}

}

Presence &Presence::instance()
{
    static Presence presence;
    return presence;
}

// Reaching a bus may take its time, for which no window waits.
Presence::Presence() : answers(questions.size())
{
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &Presence::look);
    const auto reach = [] {
        return std::array{QDBusConnection::sessionBus().isConnected(), QDBusConnection::systemBus().isConnected()};
    };
    inBackground(reach, this, [this](const auto &) { followDesktop(); });
}

void Presence::watch(QWidget &newWindow)
{
    window = &newWindow;
    newWindow.installEventFilter(this);
    look();
}

bool Presence::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::WindowStateChange)
        look();
    return false;
}

// Whatever is new, all are asked again: so a service that has gone takes its word with it.
void Presence::followDesktop()
{
    const auto follow = [this](QDBusConnection bus, const char *interface, const char *signal,
                               const QStringList &about = {}) {
        bus.connect({}, {}, interface, signal, about, {}, this, SLOT(askDesktop()));
    };
    for (const char *saver : {"org.freedesktop.ScreenSaver", "org.gnome.ScreenSaver"})
        follow(QDBusConnection::sessionBus(), saver, "ActiveChanged");
    follow(QDBusConnection::systemBus(), "org.freedesktop.login1.Manager", "PrepareForSleep");
    follow(QDBusConnection::systemBus(), properties, "PropertiesChanged", {"org.freedesktop.login1.Session"});
    for (const Question &question : questions)
        follow(busOf(question), "org.freedesktop.DBus", "NameOwnerChanged", {question.service});
    askDesktop();
}

void Presence::askDesktop()
{
    for (std::size_t i = 0; i < questions.size(); ++i) {
        auto *asked = new QDBusPendingCallWatcher(ask(questions[i]), this);
        connect(asked, &QDBusPendingCallWatcher::finished, this, [=, this] {
            answers[i] = answerOf(*asked);
            asked->deleteLater();
            look();
        });
    }
}

void Presence::look()
{
    if (const bool isNow = isSeen(); std::exchange(wasSeen, isNow) != isNow)
        emit seenChanged(isNow);
    if (const bool isNow = isActive(); std::exchange(wasActive, isNow) != isNow)
        emit activeChanged(isNow);
}

// The session's own hint is for desktops without a screen saver; elsewhere it may be an old one.
bool Presence::isSeen() const
{
    const bool isLocked = says(answers, About::Saver).value_or(says(answers, About::Session).value_or(false));
    const bool isAsleep = says(answers, About::Sleep).value_or(false);
    return !isLocked && !isAsleep && !(window && window->isMinimized());
}

bool Presence::isActive() const { return isSeen() && QGuiApplication::focusWindow(); }
