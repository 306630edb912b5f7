#include "platform/ui/scrolling/ZoomView.h"

#include "platform/ui/Drag.h"

#include <QGestureEvent>
#include <QMouseEvent>
#include <QWheelEvent>

#include <cmath>

namespace {

constexpr double closer = 2.5; // what a double tap zooms to
constexpr double step = 80;    // points for an arrow key or a notch of the wheel

}

ZoomView::ZoomView(QWidget *content, QWidget *parent) : QWidget(parent), inner(content)
{
    inner->setParent(this);
    inner->installEventFilter(this);
    grabGesture(Qt::PinchGesture);
    auto *finger = new Drag(this, Drag::Axis::Any);
    finger->mayBegin = [this](QPoint, QPoint way) {
        return scale > 1 || (isLongIn(size()) && std::abs(way.y()) > std::abs(way.x()));
    };
    connect(finger, &Drag::began, this, [this] { grabbed = corner; });
    connect(finger, &Drag::moved, this, [this](QPoint offset) { moveTo(grabbed + offset); });
}

void ZoomView::setZoomEnabled(bool wanted)
{
    enabled = wanted;
    if (!enabled)
        reset();
}

// The content's size before it is enlarged.
QSizeF ZoomView::whole() const
{
    return isLongIn(size()) ? QSizeF(width(), inner->heightForWidth(width())) : QSizeF(size());
}

void ZoomView::zoomTo(double zoom, QPointF at)
{
    // A panorama can become as high as the view.
    const int wanted = inner->heightForWidth(width());
    const double most = wanted > 0 ? std::max(largest, double(height()) / wanted) : largest;
    const double before = std::exchange(scale, std::clamp(zoom, 1.0, most));
    moveTo(at - (at - corner) * (scale / before));
}

void ZoomView::moveTo(QPointF wanted)
{
    const QSizeF size = whole() * scale;
    const QRectF least = covered && (scale > 1 || isLongIn(this->size())) ? covered() : rect();
    corner = {std::clamp(wanted.x(), least.right() - size.width(), least.left()),
              std::clamp(wanted.y(), least.bottom() - size.height(), least.top())};
    inner->setGeometry(QRect(corner.toPoint(), size.toSize()));
}

bool ZoomView::scrollByKey(int key)
{
    const std::pair<int, double> ways[] = {{Qt::Key_Up, step},
                                           {Qt::Key_Down, -step},
                                           {Qt::Key_PageUp, height() - step},
                                           {Qt::Key_PageDown, step - height()}};
    const auto way = std::ranges::find(ways, key, &std::pair<int, double>::first);
    if (way == std::end(ways) || !isLongIn(size()))
        return false;
    moveTo(corner + QPointF(0, way->second));
    return true;
}

bool ZoomView::event(QEvent *event)
{
    if (event->type() == QEvent::LayoutRequest) // the content has changed
        moveTo(corner);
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
    if (isLongIn(size()) && !(event->modifiers() & Qt::ControlModifier))
        moveTo(corner + QPointF(event->angleDelta()) * step / QWheelEvent::DefaultDeltasPerStep);
    else if (enabled)
        zoomTo(scale * std::pow(1.002, event->angleDelta().y()), event->position());
}
