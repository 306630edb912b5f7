#include "platform/ui/scrolling/Scroller.h"

#include "platform/ui/Drag.h"
#include "platform/ui/controls/Panel.h"

#include <QKeyEvent>

namespace {

constexpr int markWidth = 3;
constexpr int shortestMark = 30;
constexpr int markTime = 600;
constexpr double wheelStep = 80; // points for one notch
constexpr int swipePause = 100;  // milliseconds without a step, after which the next swipe of a touchpad begins

}

Scroller::Scroller(Qt::Orientation along, QWidget *parent)
    : QWidget(parent), kinetic(this),
      finger(new Drag(this, along == Qt::Vertical ? Drag::Axis::Vertical : Drag::Axis::Horizontal)), axis(along),
      mark(new Panel({.fill = QColor(0, 0, 0, 90), .radius = markWidth / 2}, this))
{
    mark->hide();
    mark->setAttribute(Qt::WA_TransparentForMouseEvents);
    markStays.setSingleShot(true);
    markStays.setInterval(markTime);
    connect(&markStays, &QTimer::timeout, mark, &QWidget::hide);

    connect(&kinetic, &Kinetic::moved, this, [this] {
        arrange();
        showMark();
        emit scrolled();
    });
    // A finger that comes down on a flying content taps nothing. It stops what a finger has flung; what was sent
    // somewhere goes on unless it is dragged.
    connect(finger, &Drag::touched, this, [this] {
        if (kinetic.isFlying())
            finger->claim();
    });
    connect(finger, &Drag::began, this, [this] {
        if (!kinetic.isSent())
            kinetic.grab();
    });
    connect(finger, &Drag::moved, this, [this](QPoint offset) {
        const int way = isVertical() ? offset.y() : offset.x();
        if (!kinetic.isHeld() && std::abs(way) > Drag::slop)
            kinetic.grab();
        if (kinetic.isHeld())
            kinetic.drag(way);
    });
    connect(finger, &Drag::ended, this, [this](QPointF velocity) {
        if (!kinetic.isHeld())
            return;
        kinetic.release(isVertical() ? velocity.y() : velocity.x());
        emit letGo();
    });
}

void Scroller::scrollToOffset(int offset, bool animated)
{
    // A view that was not shown yet has its size, but has not heard of it.
    setContentLength(length, lead);
    kinetic.moveTo(offset, animated);
}

void Scroller::reveal(const QWidget &view)
{
    if (kinetic.rest) // a page that is still coming shows all of itself when it is there
        return;
    const QPoint corner = view.mapTo(this, QPoint());
    const int start = isVertical() ? corner.y() : corner.x();
    const int beyond = start + (isVertical() ? view.height() : view.width()) - viewLength();
    if (start < 0 || beyond > 0)
        scrollToOffset(offset() + (start < 0 ? start - theme::gap : beyond + theme::gap));
}

int Scroller::lastOffset() const { return std::max(0, length - viewLength()); }

void Scroller::setContentLength(int content, int before)
{
    length = content;
    lead = before;
    kinetic.setRange(-lead, lastOffset(), viewLength());
}

void Scroller::resizeEvent(QResizeEvent *)
{
    setContentLength(length, lead);
    arrange();
}

void Scroller::wheelEvent(QWheelEvent *event)
{
    const auto along = [this](QPoint way) { return axis == Qt::Vertical || way.x() == 0 ? way.y() : way.x(); };
    const int exact = along(event->pixelDelta());
    const double distance = exact ? exact : along(event->angleDelta()) / 120.0 * wheelStep;
    // A content that has nowhere to go leaves the wheel to the view around it.
    const bool stuck = distance > 0 ? offset() <= 0 : offset() >= lastOffset();
    event->setAccepted(!stuck);
    if (!stuck && kinetic.rest)
        turnByNotches(along(event->angleDelta()), event->timestamp());
    else if (!stuck)
        kinetic.turnWheel(-distance, exact == 0);
}

// What rests only at certain places goes from one to the next. A touchpad sends a notch in many small steps. However
// long its swipe, it turns one page: what comes after that without a pause is spent.
void Scroller::turnByNotches(int angle, quint64 time)
{
    if (time < spentUntil) {
        spentUntil = time + swipePause;
        return;
    }
    if (!kinetic.isHeld())
        turned += angle;
    if (std::abs(turned) < QWheelEvent::DefaultDeltasPerStep)
        return;
    const bool isBack = std::exchange(turned, 0) > 0;
    scrollByKey(isVertical() ? (isBack ? Qt::Key_Up : Qt::Key_Down) : (isBack ? Qt::Key_Left : Qt::Key_Right));
    const bool isSwipe = angle % QWheelEvent::DefaultDeltasPerStep != 0;
    if (isSwipe && kinetic.isSent()) // the rows of a picker do not slide, and go by as fast as the finger
        spentUntil = time + swipePause;
}

bool Scroller::scrollByKey(int key)
{
    const int page = std::max(int(wheelStep), viewLength() - int(wheelStep)), before = offset();
    const auto moveTo = [this](int to) { scrollToOffset(std::clamp(to, 0, lastOffset()), false); };
    if (key == (isVertical() ? Qt::Key_Up : Qt::Key_Left))
        moveTo(before - int(wheelStep));
    else if (key == (isVertical() ? Qt::Key_Down : Qt::Key_Right))
        moveTo(before + int(wheelStep));
    else if (key == Qt::Key_PageUp || key == Qt::Key_PageDown)
        moveTo(before + (key == Qt::Key_PageUp ? -page : page));
    else if (key == Qt::Key_Home || key == Qt::Key_End)
        moveTo(key == Qt::Key_Home ? 0 : lastOffset());
    return offset() != before;
}

void Scroller::keyPressEvent(QKeyEvent *event) { event->setAccepted(scrollByKey(event->key())); }

void Scroller::showMark()
{
    if (lastOffset() == 0 || !markShown)
        return;
    const int markLength = std::max(shortestMark, viewLength() * viewLength() / length);
    const int at = qRound((viewLength() - markLength) * qBound(0.0, double(offset()) / lastOffset(), 1.0));
    mark->setGeometry(axis == Qt::Vertical ? QRect(width() - markWidth - 2, at, markWidth, markLength)
                                           : QRect(at, height() - markWidth - 2, markLength, markWidth));
    mark->show();
    mark->raise();
    markStays.start();
}
