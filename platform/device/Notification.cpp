#include "platform/device/Notification.h"

#include "platform/device/DesktopNotice.h"
#include "platform/ui/Drag.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationBar.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QDBusConnection>
#include <QPointer>
#include <QTimer>

namespace {

constexpr int secondsToRead = 5;

// Several may lie upon each other, or a call over them: the time of each begins when it is before the student's eyes.
void leaveOnceRead(Panel *panel, QObject *notification)
{
    auto *clock = new QTimer(panel);
    clock->callOnTimeout([=, left = secondsToRead]() mutable {
        const QWidget *uppermost = panel->window()->childAt(panel->geometry().center());
        if (panel->isActiveWindow() && panel->isAncestorOf(uppermost) && --left == 0)
            notification->deleteLater();
    });
    clock->start(std::chrono::seconds(1));
}

void showInWindow(Window *window, QObject *notification, const QString &text, const std::function<void()> &tapped,
                  bool isUrgent)
{
    auto *panel = new Panel({.border = theme::line, .radius = 10}, window);
    place(panel, [=] { return QRect(8, NavigationBar::barHeight + 8, window->width() - 16, 60); });
    (new PictureView("icon_share", panel))->setGeometry(12, 12, 36, 36);
    place(new Label(text, {.size = theme::detail, .lines = 2}, panel),
          [=] { return panel->rect().adjusted(60, 8, -12, -8); });
    onChoice(panel, tapped);
    QObject::connect(new Drag(panel, Drag::Axis::Vertical), &Drag::ended, notification, &QObject::deleteLater);
    QObject::connect(notification, &QObject::destroyed, panel, [panel] { delete panel; });
    leaveOnceRead(panel, notification);
    panel->show();
    panel->raise();
    static QPointer<QWidget> top;
    if (isUrgent)
        top = panel;
    if (top)
        top->raise();
}

void bringToFront(Window &window)
{
    window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.raise();
    window.activateWindow();
}

}

QObject *showNotification(const QString &text, std::function<void()> tapped, const NotificationOptions &options)
{
    Window *window = Window::key();
    if (!window)
        return nullptr;
    const QString name = "notification about " + (options.about.isEmpty() ? text : options.about);
    delete window->findChild<QObject *>(name, Qt::FindDirectChildrenOnly);
    auto *shown = new QObject(window); // what stands for it, wherever it is seen
    shown->setObjectName(name);
    const auto opened = [=] {
        shown->deleteLater();
        bringToFront(*window);
        tapped();
    };
    const auto showHere = [=, isUrgent = options.isUrgent] { showInWindow(window, shown, text, opened, isUrgent); };
    if (QDBusConnection::sessionBus().isConnected()) {
        auto *notice = new DesktopNotice(text);
        notice->setParent(shown);
        QObject::connect(notice, &DesktopNotice::tapped, shown, opened);
        QObject::connect(notice, &DesktopNotice::refused, shown, showHere);
    } else {
        showHere();
    }
    QApplication::alert(window);
    setBadgeNumber(1);
    return shown;
}

void setBadgeNumber(int number)
{
    if (Window *window = Window::key())
        window->setWindowTitle(number ? QString("(%1) Tovani").arg(number) : "Tovani");
}
