#include "platform/ui/TouchTracker.h"

#include "platform/ui/Drag.h"

#include <QCoreApplication>
#include <QMouseEvent>

namespace {

constexpr double slop = 8;        // points that a resting finger may wander
constexpr qint64 speedTime = 100; // milliseconds before the end that count for the speed
constexpr QPointF elsewhere(-100000, -100000);

}

TouchTracker &TouchTracker::instance()
{
    static auto *tracker = new TouchTracker; // lives as long as the application, which its filter is in
    return *tracker;
}

TouchTracker::TouchTracker() { qApp->installEventFilter(this); }

void TouchTracker::add(Drag *drag) { drags.insert(drag->view(), drag); }

void TouchTracker::remove(Drag *drag) { drags.remove(drag->view(), drag); }

bool TouchTracker::eventFilter(QObject *object, QEvent *event)
{
    const QEvent::Type type = event->type();
    if ((type != QEvent::MouseMove && type != QEvent::MouseButtonPress && type != QEvent::MouseButtonRelease
         && type != QEvent::MouseButtonDblClick)
        || !object->isWidgetType() || cancelling)
        return false;
    const auto &mouse = *static_cast<QMouseEvent *>(event);
    if (type == QEvent::MouseMove)
        return down && move(mouse);
    if (mouse.button() != Qt::LeftButton)
        return false;
    return type == QEvent::MouseButtonRelease ? down && release(mouse) : press(static_cast<QWidget *>(object), mouse);
}

bool TouchTracker::press(QWidget *target, const QMouseEvent &event)
{
    // A press that nobody takes comes by again for each parent.
    if (down && pressTime == event.timestamp())
        return owner;
    down = true;
    pressTime = event.timestamp();
    start = event.globalPosition();
    owner = nullptr;
    pressed = nullptr;
    samples.clear();
    sample(event);
    candidates.clear();
    for (const QWidget *view = target; view; view = view->isWindow() ? nullptr : view->parentWidget())
        for (Drag *drag : drags.values(view))
            candidates.append(drag);
    for (const auto &drag : QList(candidates))
        if (drag)
            emit drag->touched(drag->view()->mapFromGlobal(start).toPoint());
    pressed = target;
    return owner;
}

bool TouchTracker::move(const QMouseEvent &event)
{
    sample(event);
    const QPoint offset = (event.globalPosition() - start).toPoint();
    if (!owner && offset.manhattanLength() > slop) {
        for (const auto &drag : QList(candidates)) {
            if (drag && drag->fits(drag->view()->mapFromGlobal(start).toPoint(), offset)) {
                claim(drag);
                break;
            }
        }
    }
    if (owner)
        emit owner->moved(offset);
    return owner;
}

void TouchTracker::claim(Drag *drag)
{
    if (!down || owner)
        return;
    owner = drag;
    for (const auto &other : QList(candidates))
        if (other && other != drag)
            emit other->released();
    if (pressed) {
        // A release far away ends the press without a tap.
        QMouseEvent cancel(QEvent::MouseButtonRelease, elsewhere, elsewhere, Qt::LeftButton, Qt::NoButton,
                           Qt::NoModifier);
        cancelling = true;
        QCoreApplication::sendEvent(pressed, &cancel);
        cancelling = false;
    }
    if (owner)
        emit owner->began(owner->view()->mapFromGlobal(start).toPoint());
}

bool TouchTracker::release(const QMouseEvent &event)
{
    down = false;
    sample(event);
    if (owner) {
        emit owner->ended(velocity());
        return true;
    }
    for (const auto &drag : QList(candidates))
        if (drag)
            emit drag->released();
    return false;
}

// By the time at which the finger moved: a busy window hears of many movements at once.
void TouchTracker::sample(const QMouseEvent &event)
{
    const auto now = qint64(event.timestamp());
    samples.append({now, event.globalPosition()});
    while (now - samples.first().time > speedTime)
        samples.removeFirst();
}

QPointF TouchTracker::velocity() const
{
    const qint64 time = samples.last().time - samples.first().time;
    return time > 0 ? (samples.last().at - samples.first().at) * 1000 / time : QPointF();
}
