#include "platform/device/Notification.h"

#include "platform/ui/Drag.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QPointer>

namespace {

QPointer<Panel> shown;

}

QObject *showNotification(const QString &text, std::function<void()> tapped)
{
    Window *window = Window::key();
    if (!window)
        return nullptr;
    delete shown;
    shown = new Panel({.border = theme::line, .radius = 10}, window);
    place(shown, [=] { return QRect(8, 24, window->width() - 16, 60); });
    (new PictureView("icon_share", shown))->setGeometry(12, 12, 36, 36);
    place(new Label(text, {.size = theme::detail, .lines = 2}, shown),
          [panel = shown.data()] { return panel->rect().adjusted(60, 8, -12, -8); });
    onTap(shown, [tapped = std::move(tapped)] {
        shown->deleteLater();
        tapped();
    });
    QObject::connect(new Drag(shown, Drag::Axis::Vertical), &Drag::ended, shown, &QObject::deleteLater);
    shown->show();
    shown->raise();
    QApplication::alert(window);
    setBadgeNumber(1);
    return shown;
}

void setBadgeNumber(int number)
{
    if (Window *window = Window::key())
        window->setWindowTitle(number ? QString("(%1) Tovani").arg(number) : "Tovani");
}
