#include "platform/device/StayAwake.h"

#include "platform/base/Texts.h"

#include <QDBusConnection>
#include <QDBusPendingReply>

namespace {

QDBusPendingCall askScreenSaver(const QString &method, const QVariantList &arguments)
{
    constexpr char name[] = "org.freedesktop.ScreenSaver";
    QDBusMessage call = QDBusMessage::createMethodCall(name, "/org/freedesktop/ScreenSaver", name, method);
    call.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(call);
}

}

StayAwake::StayAwake(QObject *parent)
    : QObject(parent),
      inhibition(std::make_unique<QDBusPendingCall>(askScreenSaver("Inhibit", {"Tovani", text("awake.reason")})))
{
    QDBusConnection::systemBus().connect({}, "/org/freedesktop/login1", "org.freedesktop.login1.Manager",
                                         "PrepareForSleep", this, SLOT(sleepChanged(bool)));
    for (const char *saver : {"org.freedesktop.ScreenSaver", "org.gnome.ScreenSaver"})
        QDBusConnection::sessionBus().connect({}, {}, saver, "ActiveChanged", this, SLOT(lockChanged(bool)));
}

// The desktop's answer, with the number by which to take the wish back, may still be on its way.
StayAwake::~StayAwake()
{
    auto *later = new QDBusPendingCallWatcher(*inhibition); // deletes itself
    connect(later, &QDBusPendingCallWatcher::finished, later, [later] {
        if (const QDBusPendingReply<uint> cookie = *later; cookie.isValid())
            askScreenSaver("UnInhibit", {cookie.value()});
        later->deleteLater();
    });
}

// A machine that wakes up may still be locked.
void StayAwake::follow(bool &reason, bool now)
{
    const bool wasAway = isAsleep || isLocked;
    reason = now;
    const bool isAway = isAsleep || isLocked;
    if (isAway && !wasAway)
        emit interrupted();
    else if (wasAway && !isAway)
        emit resumed();
}
