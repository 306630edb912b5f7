#include "platform/device/DesktopNotice.h"

#include "platform/base/Texts.h"

#include <QDBusConnection>
#include <QDBusPendingReply>

namespace {

constexpr char name[] = "org.freedesktop.Notifications", path[] = "/org/freedesktop/Notifications";
constexpr int untilDealtWith = 0;
constexpr uchar normal = 1, critical = 2;

QDBusPendingCall askDesktop(const QString &method, const QVariantList &arguments)
{
    QDBusMessage call = QDBusMessage::createMethodCall(name, path, name, method);
    call.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(call);
}

void close(uint id) { askDesktop("CloseNotification", {id}); }

}

DesktopNotice::DesktopNotice(const QString &text, bool isUrgent)
{
    QDBusConnection::sessionBus().connect(name, path, name, "ActionInvoked", this, SLOT(actionInvoked(uint, QString)));
    const QVariantMap hints{{"urgency", QVariant::fromValue(isUrgent ? critical : normal)}};
    // The body may hold tags, and what it tells comes from anybody.
    asked = std::make_unique<QDBusPendingCallWatcher>(
        askDesktop("Notify",
                   {"Tovani", 0u, "", "Tovani", text.toHtmlEscaped(),
                    QStringList{"default", ::text("notification.open")}, hints, untilDealtWith}));
    connect(asked.get(), &QDBusPendingCallWatcher::finished, this, &DesktopNotice::answered);
}

// The desktop may not have answered yet which notification it is.
DesktopNotice::~DesktopNotice()
{
    if (id) {
        close(id);
        return;
    }
    auto *later = asked.release(); // deletes itself
    later->disconnect(this);
    connect(later, &QDBusPendingCallWatcher::finished, later, [later] {
        if (const QDBusPendingReply<uint> notice = *later; notice.isValid())
            close(notice.value());
        later->deleteLater();
    });
}

void DesktopNotice::answered()
{
    if (const QDBusPendingReply<uint> notice = *asked; notice.isValid())
        id = notice.value();
    else
        emit refused();
}

void DesktopNotice::actionInvoked(uint notice, const QString &)
{
    if (id && notice == id)
        emit tapped();
}
