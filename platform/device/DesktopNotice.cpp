#include "platform/device/DesktopNotice.h"

#include "platform/base/Texts.h"

#include <QDBusConnection>
#include <QDBusPendingReply>
#include <QTimer>

#include <limits>

using namespace std::chrono_literals;

namespace {

constexpr char name[] = "org.freedesktop.Notifications", path[] = "/org/freedesktop/Notifications";
constexpr int untilDealtWith = 0;
constexpr uchar normal = 1, critical = 2;
constexpr auto patience = 2s;

// Whoever shows the notices has not answered in time. Until he does or leaves the bus, which tells of that, nobody
// waits for him again, though he is asked.
bool isSilent = false;

QDBusPendingCall askDesktop(const QString &method, const QVariantList &arguments)
{
    QDBusMessage call = QDBusMessage::createMethodCall(name, path, name, method);
    call.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(call, std::numeric_limits<int>::max());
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
    QTimer::singleShot(isSilent ? 0s : patience, this, [this] {
        if (id || !asked)
            return;
        isSilent = true;
        emit refused();
    });
}

DesktopNotice::~DesktopNotice()
{
    if (id)
        close(id);
    else if (asked)
        giveUp();
}

// The desktop has not answered yet which notification it is.
void DesktopNotice::giveUp()
{
    auto *later = asked.release(); // deletes itself
    later->disconnect(this);
    connect(later, &QDBusPendingCallWatcher::finished, later, [later] {
        isSilent = false;
        if (const QDBusPendingReply<uint> notice = *later; notice.isValid())
            close(notice.value());
        later->deleteLater();
    });
}

void DesktopNotice::answered()
{
    isSilent = false;
    if (const QDBusPendingReply<uint> notice = *asked; notice.isValid()) {
        id = notice.value();
        return;
    }
    asked.release()->deleteLater();
    emit refused();
}

void DesktopNotice::actionInvoked(uint notice, const QString &)
{
    if (id && notice == id)
        emit tapped();
}
