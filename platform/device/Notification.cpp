#include "platform/device/Notification.h"

#include "platform/device/DesktopNotice.h"
#include "platform/device/NoticeCard.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QDBusConnection>

#include <QtGui/private/qtx11extras_p.h>

#include <memory>

#include <xcb/xcb.h>

namespace {

// Qt asks for no window that the desktop has hidden, as some do with those of another work space.
void askForHidden(const Window &window)
{
    xcb_connection_t *desktop = QX11Info::connection();
    constexpr std::string_view name = "_NET_ACTIVE_WINDOW";
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
        xcb_intern_atom_reply(desktop, xcb_intern_atom(desktop, false, name.size(), name.data()), nullptr), &std::free);
    if (!atom)
        return;
    constexpr std::uint32_t fromAnApplication = 1;
    const xcb_client_message_event_t wish{.response_type = XCB_CLIENT_MESSAGE,
                                          .format = 32,
                                          .window = xcb_window_t(window.winId()),
                                          .type = atom->atom,
                                          .data = {.data32 = {fromAnApplication, QX11Info::appTime()}}};
    xcb_send_event(desktop, false, QX11Info::appRootWindow(),
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char *>(&wish));
    xcb_flush(desktop);
}

// Desktops let a window come before another only for what the student did last, and the tap was not done in this one.
void bringToFront(Window &window)
{
    if (QX11Info::isPlatformX11())
        QX11Info::setAppTime(QX11Info::getTimestamp());
    window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.raise();
    window.activateWindow();
    if (QX11Info::isPlatformX11())
        askForHidden(window);
}

}

QObject *showNotification(const QString &text, std::function<void()> tapped, const NotificationOptions &options)
{
    Window *window = Window::key();
    if (!window)
        return nullptr;
    const QString name = "notification about " + (options.about.isEmpty() ? text : options.about);
    NoticeCard &card = NoticeCard::of(*window);
    delete card.findChild<QObject *>(name, Qt::FindDirectChildrenOnly);
    auto *shown = new QObject(&card); // what stands for it, wherever it is seen
    shown->setObjectName(name);
    const auto opened = [=] {
        shown->deleteLater();
        Window::closeDialogs(); // one would come to the front in the window's place
        bringToFront(*window);
        tapped();
        window->leadElsewhere();
    };
    const auto showHere = [=, &card, isUrgent = options.isUrgent] {
        card.add({shown, text, opened, isUrgent});
        QApplication::alert(window); // a desktop that shows notices would make a second one of this
    };
    if (QDBusConnection::sessionBus().isConnected()) {
        auto *notice = new DesktopNotice(text, options.isUrgent);
        notice->setParent(shown);
        QObject::connect(notice, &DesktopNotice::tapped, shown, opened);
        QObject::connect(notice, &DesktopNotice::refused, shown, showHere, Qt::SingleShotConnection);
    } else {
        showHere();
    }
    if (!window->windowTitle().startsWith('(')) // else it counts what is unread
        setBadgeNumber(1);
    return shown;
}

void setBadgeNumber(int number)
{
    if (Window *window = Window::key())
        window->setWindowTitle(number ? QString("(%1) Tovani").arg(number) : "Tovani");
}
