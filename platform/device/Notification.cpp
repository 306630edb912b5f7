#include "platform/device/Notification.h"

#include "platform/device/DesktopNotice.h"
#include "platform/ui/Drag.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QDBusConnection>
#include <QPointer>

namespace {

// What stands for a notification on the screen, wherever that is.
QPointer<QObject> usual, urgent;

void showInWindow(Window *window, QObject *notification, const QString &text, const std::function<void()> &tapped)
{
    auto *panel = new Panel({.border = theme::line, .radius = 10}, window);
    place(panel, [=] { return QRect(8, 24, window->width() - 16, 60); });
    (new PictureView("icon_share", panel))->setGeometry(12, 12, 36, 36);
    place(new Label(text, {.size = theme::detail, .lines = 2}, panel),
          [=] { return panel->rect().adjusted(60, 8, -12, -8); });
    onChoice(panel, tapped);
    QObject::connect(new Drag(panel, Drag::Axis::Vertical), &Drag::ended, notification, &QObject::deleteLater);
    QObject::connect(notification, &QObject::destroyed, panel, [panel] { delete panel; });
    panel->show();
    panel->raise();
    static QPointer<QWidget> top;
    if (notification == urgent)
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

QObject *showNotification(const QString &text, std::function<void()> tapped, bool isUrgent)
{
    Window *window = Window::key();
    if (!window)
        return nullptr;
    QPointer<QObject> &shown = isUrgent ? urgent : usual;
    delete shown;
    shown = new QObject(window);
    const auto opened = [=, notification = shown.data()] {
        notification->deleteLater();
        bringToFront(*window);
        tapped();
    };
    const auto showHere = [=, notification = shown.data()] { showInWindow(window, notification, text, opened); };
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
