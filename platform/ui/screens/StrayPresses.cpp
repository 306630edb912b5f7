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
    switch (event->type()) {
    case QEvent::Hide:
        // A bar keeps its buttons from one screen to the next.
        if (qobject_cast<ViewController *>(receiver))
            firstTarget = nullptr;
        return false;
    case QEvent::MouseButtonPress:
        return receiver == window->windowHandle() && (dropping = isStray(*static_cast<QMouseEvent *>(event)));
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease: return dropping && receiver == window->windowHandle();
    default: return false;
    }
}

bool StrayPresses::isStray(const QMouseEvent &press)
{
    QWidget *target = window->childAt(press.position().toPoint());
    if (!canHaveBeenSeen(target ? target : window))
        return true;
    const bool isSecond = press.timestamp() < secondUntil && (press.position() - firstPlace).manhattanLength() <= slop;
    if (isSecond && target != firstTarget)
        return true;
    firstTarget = target;
    firstPlace = press.position();
    secondUntil = press.timestamp() + QGuiApplication::styleHints()->mouseDoubleClickInterval();
    return false;
}
