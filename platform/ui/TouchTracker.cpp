#include "platform/ui/TouchTracker.h"

#include "platform/ui/Drag.h"

#include <QAbstractScrollArea>
#include <QCoreApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QWindow>

namespace {

constexpr qint64 speedTime = 100; // milliseconds before the end that count for the speed
constexpr QPointF elsewhere(-100000, -100000);

// A drag of the mouse that begins in a text marks it.
bool marksText(const QWidget *view, QPoint offset)
{
    const auto isEdited = [](const QWidget *text) { return text && text->testAttribute(Qt::WA_InputMethodEnabled); };
    if (!view)
        return false;
    if (qobject_cast<const QLineEdit *>(view)) // a single line has nothing to mark up or down
        return isEdited(view) && std::abs(offset.x()) > std::abs(offset.y());
    // Several lines lie in a view of their own, with a frame around it. Of a web page the pointer tells: all of it
    // takes text while one field in it has the keys.
    return isEdited(qobject_cast<const QAbstractScrollArea *>(view)) || isEdited(view->parentWidget())
        || view->window()->windowHandle()->cursor().shape() == Qt::IBeamCursor;
}

bool takesTouches(const QWidget *view)
{
    while (view && !view->testAttribute(Qt::WA_AcceptTouchEvents))
        view = view->parentWidget();
    return view;
}

}

TouchTracker &TouchTracker::instance()
{
    static auto *tracker = new TouchTracker; // lives as long as the application, which its filter is in
    return *tracker;
}

TouchTracker::TouchTracker() { qApp->installEventFilter(this); }

void TouchTracker::add(Drag *drag) { drags.insert(drag->view(), drag); }

void TouchTracker::remove(Drag *drag) { drags.remove(drag->view(), drag); }

// Views are told of a press only, and only as long as Qt finds them: the window hears of every movement and release.
bool TouchTracker::eventFilter(QObject *object, QEvent *event)
{
    if (down && object == window)
        follow(*event);
    if (object == target && event->type() == QEvent::Hide)
        target = nullptr;
    if (telling)
        return false;
    if (const auto *mouse = object->isWindowType() ? dynamic_cast<QMouseEvent *>(event) : nullptr)
        return keepsFromText(*static_cast<QWindow *>(object), *mouse);
    if (!object->isWidgetType())
        return false;
    const auto isLeft = [event] { return static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton; };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        if (isLeft())
            press(static_cast<QWidget *>(object), *static_cast<QMouseEvent *>(event));
        return isLeft() && isTaken;
    case QEvent::MouseMove: return isTaken && static_cast<QMouseEvent *>(event)->buttons() & Qt::LeftButton;
    case QEvent::MouseButtonRelease: return isLeft() && isTaken;
    default: return false;
    }
}

// Of a finger on a text nobody hears before it has tapped: a swipe neither marks anything nor moves the cursor.
bool TouchTracker::keepsFromText(const QWindow &touched, const QMouseEvent &event)
{
    if (event.type() == QEvent::MouseMove)
        return !textPresses.empty();
    if (event.type() == QEvent::MouseButtonRelease)
        return !textPresses.empty() && !tapText(event.globalPosition());
    const QWidget *screen = QWidget::find(touched.winId());
    QWidget *view = screen ? screen->childAt(event.position().toPoint()) : nullptr;
    if (event.deviceType() != QInputDevice::DeviceType::TouchScreen || !view || view->cursor() != Qt::IBeamCursor)
        return false;
    press(view, event);
    pressed = nullptr;
    textPresses.emplace_back(event.clone());
    return true;
}

bool TouchTracker::tapText(QPointF end)
{
    const auto presses = std::exchange(textPresses, {});
    if (isTaken || !target || (end - start).manhattanLength() > Drag::slop)
        return false;
    telling = true;
    for (const auto &press : presses)
        QCoreApplication::sendEvent(window, press.get());
    telling = false;
    return true;
}

void TouchTracker::follow(const QEvent &event)
{
    switch (event.type()) {
    case QEvent::MouseMove:
        if (const auto &mouse = static_cast<const QMouseEvent &>(event); mouse.buttons() & Qt::LeftButton)
            move(mouse);
        else
            lose();
        break;
    case QEvent::MouseButtonRelease:
        if (const auto &mouse = static_cast<const QMouseEvent &>(event); mouse.button() == Qt::LeftButton)
            release(mouse);
        break;
    case QEvent::TouchUpdate: // a second finger enlarges a picture, and is nothing elsewhere
        if (static_cast<const QTouchEvent &>(event).points().size() > 1 && takesTouches(target))
            lose();
        break;
    case QEvent::MouseButtonPress: // another button, or the release was missed
    case QEvent::TouchCancel:
    case QEvent::Hide:
    case QEvent::FocusOut:
    case QEvent::WindowBlocked: lose(); break;
    default: break;
    }
}

void TouchTracker::press(QWidget *view, const QMouseEvent &event)
{
    // A press that nobody takes comes by again for each parent.
    if (down && pressTime == event.timestamp()) {
        if (!isTaken)
            pressed = view;
        return;
    }
    if (down)
        lose();
    down = true;
    isTaken = false;
    window = view->window()->windowHandle();
    pressTime = event.timestamp();
    start = event.globalPosition();
    owner = nullptr;
    pressed = nullptr;
    target = view;
    samples.clear();
    sample(event);
    candidates.clear();
    QList<QPointer<Drag>> under;
    for (; view; view = view->isWindow() ? nullptr : view->parentWidget())
        for (Drag *drag : drags.values(view))
            under.append(drag);
    for (const auto &drag : under) {
        if (!drag || isTaken)
            continue;
        candidates.append(drag);
        emit drag->touched(drag->view()->mapFromGlobal(start).toPoint());
    }
    if (!isTaken)
        pressed = target;
}

void TouchTracker::move(const QMouseEvent &event)
{
    sample(event);
    const QPoint offset = (event.globalPosition() - start).toPoint();
    if (!isTaken && offset.manhattanLength() > Drag::slop) {
        if (textPresses.empty() && marksText(target, offset))
            letGo();
        for (const auto &drag : QList(candidates)) {
            if (drag && drag->fits(drag->view()->mapFromGlobal(start).toPoint(), offset)) {
                give(drag);
                break;
            }
        }
    }
    if (owner)
        emit owner->moved(offset, owner->view()->mapFromGlobal(event.globalPosition()).toPoint());
}

bool TouchTracker::claim(Drag *drag)
{
    const bool may = down && !isTaken && target;
    if (may)
        give(drag);
    return may;
}

void TouchTracker::give(Drag *drag)
{
    owner = drag;
    isTaken = true;
    candidates.removeOne(drag);
    letGo();
    cancelPress();
    if (owner)
        emit owner->began(owner->view()->mapFromGlobal(start).toPoint());
}

void TouchTracker::letGo()
{
    for (const auto &drag : std::exchange(candidates, {}))
        if (drag)
            emit drag->released();
}

void TouchTracker::release(const QMouseEvent &event)
{
    sample(event);
    end(velocity());
    // A pressed view that has gone hears nothing more from Qt, and would stay pressed for ever.
    if (!target)
        cancelPress();
    pressed = nullptr;
}

// Whatever is still heard of this touch is for nobody.
void TouchTracker::lose()
{
    end({});
    isTaken = true;
    textPresses.clear();
    cancelPress();
}

void TouchTracker::end(QPointF velocity)
{
    down = false;
    if (owner)
        emit owner->ended(velocity);
    letGo();
}

void TouchTracker::forgetPress(const QWidget *view)
{
    if (!target || (view != target && !view->isAncestorOf(target)))
        return;
    target = nullptr;
    cancelPress();
}

// A release far away ends the press without a tap.
void TouchTracker::cancelPress()
{
    QMouseEvent release(QEvent::MouseButtonRelease, elsewhere, elsewhere, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
    telling = true;
    if (QWidget *view = std::exchange(pressed, nullptr))
        QCoreApplication::sendEvent(view, &release);
    telling = false;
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
