/*
 * Turns mouse, touch and key events on a view into calls of an action. Taps, menus and keys are
 * caught by event filters that are children of the view and so go when it goes; a button reports
 * its taps through its own signal instead. A long press joins a drag that never begins with a
 * timer, and claims the touch when the time is up.
 */
#include "platform/ui/Touch.h"

#include "platform/ui/Drag.h"
#include "platform/ui/FocusRing.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/Placement.h"
#include "platform/ui/TouchTracker.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPointer>
#include <QTimer>

#include <memory>

namespace {

constexpr int lastWait = 20; // milliseconds

class TapFilter : public QObject
{
public:
    TapFilter(QWidget *tapped, std::function<void()> run) : QObject(tapped), view(tapped), action(std::move(run))
    {
        view->installEventFilter(this);
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick) {
            // The second press of a quick pair comes as a double click, so two quick taps run the
            // action twice. A press of another button is left to the view.
            down = static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton;
            return down;
        }
        if (event->type() != QEvent::MouseButtonRelease || !std::exchange(down, false))
            return false;
        // By value: the action may delete the view, and this filter with it.
        const auto run = action;
        // A release outside the view is no tap. TouchTracker relies on this: it ends a press by
        // sending a release from far away.
        if (view->rect().contains(static_cast<QMouseEvent *>(event)->position().toPoint()))
            run();
        return true;
    }

private:
    QWidget *view;
    std::function<void()> action;
    bool down = false;
};

class MenuFilter : public QObject
{
public:
    MenuFilter(QWidget *view, ActionAt asked) : QObject(view), actionAt(std::move(asked))
    {
        view->installEventFilter(this);
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::ContextMenu)
            return false;
        if (const auto run = actionAt(static_cast<QContextMenuEvent *>(event)->pos()))
            run();
        // Taken even where there is no action, so no parent is asked for a menu.
        return true;
    }

private:
    ActionAt actionAt;
};

class KeyFilter : public QObject
{
public:
    KeyFilter(QWidget *pressed, Qt::Key obeyed, std::function<void()> run)
        : QObject(pressed), view(pressed), key(obeyed), action(std::move(run))
    {
        view->installEventFilter(this);
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::KeyPress)
            return false;
        const auto &press = *static_cast<QKeyEvent *>(event);
        // Enter on the number pad counts as Return, so a filter has to be made for Key_Return to
        // hear either. Repeats of a held key pass on untouched.
        if (press.isAutoRepeat() || (press.key() == Qt::Key_Enter ? Qt::Key_Return : press.key()) != key)
            return false;
        const auto run = action;
        if (canHaveBeenSeen(view))
            run();
        // The key is used up even if the action was held back, and does not reach a parent.
        return true;
    }

private:
    QWidget *view;
    Qt::Key key;
    std::function<void()> action;
};

}

void onTap(QWidget *view, std::function<void()> action)
{
    // A second call on a button adds an action. On another view the newer filter takes the events,
    // and the older one hears nothing.
    if (auto *button = qobject_cast<QAbstractButton *>(view))
        QObject::connect(button, &QAbstractButton::clicked, button, std::move(action));
    else
        new TapFilter(view, std::move(action));
}

void makeReachable(QWidget *view)
{
    // By Tab only: a tap on the view does not take the keys from a text field.
    view->setFocusPolicy(Qt::TabFocus);
    Placement::of(new FocusRing(view)).follow([view] { return view->rect(); });
}

void onChoice(QWidget *view, std::function<void()> action)
{
    makeReachable(view);
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Return})
        onKey(view, key, action);
    onTap(view, std::move(action));
}

void hearEachFinger(QWidget *view)
{
    view->setAttribute(Qt::WA_AcceptTouchEvents);
    // The empty child gives a second finger something to lie on.
    Placement::of(new QWidget(view)).follow([view] { return view->rect(); });
}

void onLongPress(QWidget *view, ActionAt actionAt, int milliseconds)
{
    // Gets a copy, as actionAt is moved into the timer's function below.
    new MenuFilter(view, actionAt);
    auto *drag = new Drag(view, Drag::Axis::Any);
    auto *timer = new QTimer(drag);
    timer->setSingleShot(true);
    // A finger that moves is not resting: the drag never begins, and the wait is over.
    drag->mayBegin = [timer](QPoint, QPoint) {
        timer->stop();
        return false;
    };
    // What lies under the finger may move meanwhile, as a message does when the next one comes.
    struct Place {
        QPointer<QWidget> pressed;
        QPoint at;
    };
    // Shared, because the functions below capture by value and must see the same place.
    const auto place = std::make_shared<Place>();
    QObject::connect(drag, &Drag::touched, timer, [=](QPoint at) {
        QWidget *inner = view->childAt(at);
        place->pressed = inner ? inner : view;
        // Kept in the coordinates of the inner view. A message at 100 pressed at 110 keeps 10; if
        // it has moved to 60 when the time is up, the action is asked for at 70.
        place->at = place->pressed->mapFrom(view, at);
        timer->start(milliseconds);
    });
    QObject::connect(drag, &Drag::released, timer, &QTimer::stop);
    // The timer fires twice, and its interval tells which time it is: after 500 it starts again
    // with 20, and after 20 it acts. The next touch sets the long wait again.
    QObject::connect(timer, &QTimer::timeout, drag, [=, actionAt = std::move(actionAt)] {
        // After the client has hung, the timer is heard before a release that has been waiting for long.
        if (timer->interval() != lastWait)
            return timer->start(lastWait);
        if (!place->pressed)
            return;
        if (const auto run = actionAt(place->pressed->mapTo(view, place->at)); run && drag->claim())
            run();
    });
}

void forgetPress(const QWidget *view) { TouchTracker::instance().forgetPress(view); }

void onKey(QWidget *view, Qt::Key key, std::function<void()> action) { new KeyFilter(view, key, std::move(action)); }

// Both buttons are held as plain pointers, so they must live as long as the overlay hears keys. A
// disabled button ignores click(), and so its key does nothing.
void obeyKeys(QWidget *overlay, QAbstractButton *back, QAbstractButton *on)
{
    onKey(overlay, Qt::Key_Escape, [back] { back->click(); });
    onKey(overlay, Qt::Key_Return, [on] { on->click(); });
}
