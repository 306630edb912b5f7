#include "platform/ui/scrolling/ZoomView.h"

#include "platform/ui/Drag.h"

#include <QGestureEvent>
#include <QMouseEvent>
#include <QWheelEvent>

#include <cmath>

namespace {

constexpr double closer = 2.5; // what a double tap zooms to

}

ZoomView::ZoomView(QWidget *content, QWidget *parent) : QWidget(parent), inner(content)
{
    inner->setParent(this);
    inner->installEventFilter(this);
    grabGesture(Qt::PinchGesture);
    auto *finger = new Drag(this, Drag::Axis::Any);
    finger->mayBegin = [this](QPoint, QPoint) { return scale > 1; };
    connect(finger, &Drag::began, this, [this] { grabbed = corner; });
    connect(finger, &Drag::moved, this, [this](QPoint offset) { moveTo(grabbed + offset); });
}

void ZoomView::setZoomEnabled(bool wanted)
{
    enabled = wanted;
    if (!enabled)
        reset();
}

void ZoomView::zoomTo(double zoom, QPointF at)
{
    const double before = std::exchange(scale, std::clamp(zoom, 1.0, largest));
    moveTo(at - (at - corner) * (scale / before));
}

void ZoomView::moveTo(QPointF wanted)
{
    const QSizeF size = QSizeF(this->size()) * scale;
    const QRectF least = covered && scale > 1 ? covered() : rect();
    corner = {std::clamp(wanted.x(), least.right() - size.width(), least.left()),
              std::clamp(wanted.y(), least.bottom() - size.height(), least.top())};
    inner->setGeometry(QRect(corner.toPoint(), size.toSize()));
}

bool ZoomView::event(QEvent *event)
{
    if (event->type() != QEvent::Gesture || !enabled)
        return QWidget::event(event);
    if (auto *pinch = static_cast<QPinchGesture *>(static_cast<QGestureEvent *>(event)->gesture(Qt::PinchGesture)))
        zoomTo(scale * pinch->scaleFactor(), mapFromGlobal(pinch->centerPoint()));
    return true;
}

bool ZoomView::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::MouseButtonDblClick || !enabled)
        return false;
    const QPointF at = inner->mapToParent(static_cast<QMouseEvent *>(event)->position());
    zoomTo(scale > 1 ? 1 : closer, at);
    return true;
}

void ZoomView::resizeEvent(QResizeEvent *) { moveTo(corner); }

void ZoomView::wheelEvent(QWheelEvent *event)
{
    if (enabled)
        zoomTo(scale * std::pow(1.002, event->angleDelta().y()), event->position());
}
