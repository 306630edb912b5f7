#include "platform/ui/screens/StrayPresses.h"

#include "platform/ui/Newcomer.h"
#include "platform/ui/screens/ViewController.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>

namespace {

constexpr double slop = 12; // points that a hand may slip between the clicks

}

StrayPresses::StrayPresses(QWidget *guarded) : QObject(guarded), window(guarded) { qGuiApp->installEventFilter(this); }

bool StrayPresses::eventFilter(QObject *receiver, QEvent *event)
{
    // A bar keeps its buttons from one screen to the next.
    if (event->type() == QEvent::Hide && qobject_cast<ViewController *>(receiver))
        firstTarget = nullptr;
    if (receiver != window->windowHandle())
        return false;
    switch (event->type()) {
    case QEvent::MouseButtonPress: return dropsMouse = isStray(*static_cast<QPointerEvent *>(event));
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease: return dropsMouse;
    // Web pages and the scratch paper take a finger as such. Qt makes no press of the mouse of one that is dropped.
    case QEvent::TouchBegin: return dropsTouch = isStray(*static_cast<QPointerEvent *>(event));
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel: return dropsTouch;
    case QEvent::WindowUnblocked: letBeSeen(window); return false; // a dialog has gone, perhaps the desktop's own
    case QEvent::KeyPress: return isStray(*static_cast<QKeyEvent *>(event));
    default: return false;
    }
}

// What is typed into a field is meant for it.
bool StrayPresses::isStray(const QKeyEvent &press) const
{
    const QWidget *view = window->focusWidget();
    const bool isChoice = QList{Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter}.contains(press.key());
    return isChoice && view && !view->inputMethodQuery(Qt::ImEnabled).toBool() && !canHaveBeenSeen(view);
}

bool StrayPresses::isStray(const QPointerEvent &press)
{
    const QPointF place = press.points().first().position();
    QWidget *target = window->childAt(place.toPoint());
    if (!canHaveBeenSeen(target ? target : window))
        return true;
    const bool isSecond = press.timestamp() < secondUntil && (place - firstPlace).manhattanLength() <= slop;
    if (isSecond && target != firstTarget)
        return true;
    firstTarget = target;
    firstPlace = place;
    secondUntil = press.timestamp() + QGuiApplication::styleHints()->mouseDoubleClickInterval();
    return false;
}
