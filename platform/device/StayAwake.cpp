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
