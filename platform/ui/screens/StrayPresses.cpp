#include "platform/ui/screens/StrayPresses.h"

#include "platform/ui/Newcomer.h"
#include "platform/ui/TouchTracker.h"
#include "platform/ui/screens/PhoneWindow.h"
#include "platform/ui/screens/ViewController.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>

#include <algorithm>

namespace {

constexpr double slop = 12; // points that a hand may slip between the clicks

}

StrayPresses::StrayPresses(PhoneWindow *guarded) : QObject(guarded), window(guarded)
{
    TouchTracker::instance(); // hears only of what is left, as the filter that comes last goes first
    qGuiApp->installEventFilter(this);
}

bool StrayPresses::eventFilter(QObject *receiver, QEvent *event)
{
    // A bar keeps its buttons from one screen to the next.
    if (event->type() == QEvent::Hide && qobject_cast<ViewController *>(receiver))
        firstTarget = nullptr;
    if (receiver != window->windowHandle())
        return false;
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        // Else the release of a button that was held already would be dropped, too.
        if (const auto &press = *static_cast<QMouseEvent *>(event); press.buttons() == press.button())
            dropsMouse = isStray(press.points().first());
        return dropsMouse;
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease: return dropsMouse;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd: return dropFingers(*static_cast<QTouchEvent *>(event));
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

// Web pages and the scratch paper take a finger as such; elsewhere Qt makes a mouse of the first in the event. So those
// that are dropped leave the event to the others, and one that rests comes after one that is pressed.
bool StrayPresses::dropFingers(QTouchEvent &touch)
{
    struct Opened : QTouchEvent {
        using QTouchEvent::m_points;
    };
    QList<QEventPoint> &fingers = touch.*&Opened::m_points;
    fingers.removeIf([&](const QEventPoint &finger) {
        const int number = finger.id();
        if (finger.state() == QEventPoint::Pressed) {
            dropped.remove(number); // one whose release was missed
            if (isStray(finger))
                dropped.insert(number);
        }
        return finger.state() == QEventPoint::Released ? dropped.remove(number) : dropped.contains(number);
    });
    const auto rests = std::ranges::partition(
        fingers, [](const QEventPoint &finger) { return finger.state() != QEventPoint::Stationary; });
    return rests.begin() == fingers.begin();
}

bool StrayPresses::isStray(const QEventPoint &press)
{
    const QPointF place = press.position();
    QWidget *target = window->childAt(place.toPoint());
    if (!window->phone().contains(place.toPoint()) || !canHaveBeenSeen(target ? target : window))
        return true;
    const bool isSecond = press.timestamp() < secondUntil && (place - firstPlace).manhattanLength() <= slop;
    if (isSecond && target != firstTarget)
        return true;
    firstTarget = target;
    firstPlace = place;
    secondUntil = press.timestamp() + QGuiApplication::styleHints()->mouseDoubleClickInterval();
    return false;
}
