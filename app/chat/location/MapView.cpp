/*
 * Draws a map from square tiles around a middle point. That point is kept as a fraction of the
 * world, from 0 to 1 on both axes, so it does not depend on the zoom. Drags, taps and setCentre()
 * change it through moveTo(), while wheel, pinch and buttons change the zoom through zoomBy().
 * Both then call fetchTiles(), which keeps the tiles in line with the view. Only drags and taps
 * emit moving and rested.
 */
#include "app/chat/location/MapView.h"

#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/Drag.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/PictureLoader.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

#include <QGestureEvent>
#include <QPainter>
#include <QWheelEvent>
#include <QtMath>

namespace {

constexpr int tileSide = 256, farthest = 3, nearest = 18;
// The tip of the pin lies 37 below the top of its picture, not at its lower edge.
constexpr int pinSide = 40, pinTip = 37, buttonSide = 36;
constexpr double lastLatitude = 85.0511; // where the square world ends

// Mercator's projection. A peer may send any number.
QPointF project(Coordinate place)
{
    if (!std::isfinite(place.latitude) || !std::isfinite(place.longitude))
        place = {};
    const double latitude = qDegreesToRadians(std::clamp(place.latitude, -lastLatitude, lastLatitude));
    // Longitude 190 becomes -170 and lands at x = 0.028. The equator has y = 0.5, and y grows to
    // the south.
    return {0.5 + std::remainder(place.longitude, 360) / 360, 0.5 - std::asinh(std::tan(latitude)) / (2 * M_PI)};
}

}

MapView::MapView(Coordinate centre, QWidget *parent) : QWidget(parent), middle(project(centre))
{
    setCursor(Qt::OpenHandCursor);
    grabGesture(Qt::PinchGesture);
    hearEachFinger(this);
    followFinger();
    addZoomButton("zoomIn", 1, 2 * buttonSide + 6);
    addZoomButton("zoomOut", -1, buttonSide);
}

void MapView::followFinger()
{
    auto *drag = new Drag(this, Drag::Axis::Any);
    connect(drag, &Drag::touched, this, [this](QPoint at) { touchedAt = at; });
    connect(drag, &Drag::began, this, [this] {
        middleAtTouch = middle;
        emit moving();
    });
    // The offset counts from the start of the drag, so it is taken from the middle at that time.
    // The minus lets the map follow the finger.
    connect(drag, &Drag::moved, this, [this](QPoint offset) { moveTo(middleAtTouch - QPointF(offset) / worldSize()); });
    connect(drag, &Drag::ended, this, &MapView::rested);
    onTap(this, [this] {
        // A pinned place is only looked at. Otherwise the tapped point moves to the centre, under
        // the pin, with the same signals as a drag.
        if (pin)
            return;
        emit moving();
        moveTo(QPointF(corner() + touchedAt) / worldSize());
        emit rested();
    });
}

void MapView::addZoomButton(const QString &name, int steps, int fromBottom)
{
    auto *button = new Button({}, {.fill = theme::white, .border = theme::line}, this);
    button->setPicture("location_" + name, {22, 22});
    button->setAccessibleName(text("location." + name));
    button->setCursor(Qt::ArrowCursor);
    place(button, [this, fromBottom] {
        return QRect(width() - theme::gap - buttonSide, height() - theme::gap - fromBottom, buttonSide, buttonSide);
    });
    connect(button, &Button::clicked, this, [this, steps] { zoomBy(steps); });
}

Coordinate MapView::centre() const
{
    // The reverse of project(): x = 0.75 gives longitude 90, and y = 0.5 gives latitude 0.
    return {qRadiansToDegrees(std::atan(std::sinh(2 * M_PI * (0.5 - middle.y())))), 360 * (middle.x() - 0.5)};
}

void MapView::setCentre(Coordinate centre) { moveTo(project(centre)); }

void MapView::zoomBy(int steps)
{
    zoom = std::clamp(zoom + steps, farthest, nearest);
    fetchTiles();
}

bool MapView::event(QEvent *event)
{
    if (event->type() != QEvent::Gesture)
        return QWidget::event(event);
    if (auto *pinch = static_cast<QPinchGesture *>(static_cast<QGestureEvent *>(event)->gesture(Qt::PinchGesture))) {
        // Qt's own factor counts the way of a finger anew while only the other one moves. The hot spot is one of them.
        const double spread = std::max(1.0, QLineF(pinch->hotSpot(), pinch->centerPoint()).length());
        if (pinch->state() == Qt::GestureStarted) {
            zoomAtPinch = zoom;
            spreadAtPinch = spread;
        }
        // Measured from the start of the pinch: from zoom 10, a spread that grows from 50 to 200
        // gives 10 + log2(4) = 12. The present zoom is subtracted because zoomBy() takes steps.
        zoomBy(zoomAtPinch + qRound(std::log2(spread / spreadAtPinch)) - zoom);
    }
    return true;
}

void MapView::wheelEvent(QWheelEvent *event)
{
    // Fine wheels send parts of a step, which add up here: three deltas of 40 make one step of
    // 120. The rest is kept for the next event.
    wheeled += event->angleDelta().y();
    zoomBy(wheeled / QWheelEvent::DefaultDeltasPerStep);
    wheeled %= QWheelEvent::DefaultDeltasPerStep;
}

void MapView::moveTo(QPointF point)
{
    // East and west join, so x = 1.02 becomes 0.02 and -0.1 becomes 0.9. North and south end at
    // the edge.
    middle = {point.x() - std::floor(point.x()), std::clamp(point.y(), 0.0, 1.0)};
    fetchTiles();
}

double MapView::worldSize() const { return tileSide << zoom; }

QPoint MapView::corner() const { return (middle * worldSize()).toPoint() - rect().center(); }

// By where each lies in the view.
QHash<QPoint, QUrl> MapView::tilesInView() const
{
    const QString pattern = configuration::text("mapTiles").replace("{z}", QString::number(zoom));
    const QRect seen(corner(), size());
    const int count = 1 << zoom;
    QHash<QPoint, QUrl> found;
    // Columns may be negative or past the last one and wrap: at zoom 3, x = -1 asks for column 7.
    // They need qFloor, since plain division would round -10 / 256 to 0 and leave a gap at the
    // left. Rows do not wrap.
    for (int y = std::max(seen.top() / tileSide, 0); y < count && y * tileSide <= seen.bottom(); ++y)
        for (int x = qFloor(double(seen.left()) / tileSide); x * tileSide <= seen.right(); ++x)
            found[QPoint(x, y) * tileSide - seen.topLeft()] = QString(pattern)
                                                                  .replace("{x}", QString::number((x + count) % count))
                                                                  .replace("{y}", QString::number(y));
    return found;
}

void MapView::fetchTiles()
{
    const QList<QUrl> wanted = tilesInView().values();
    tiles.removeIf([&](const auto &tile) { return !wanted.contains(tile.key()); });
    for (const QUrl &address : wanted) {
        if (tiles.contains(address))
            continue;
        // The empty picture marks the tile as asked for, so further moves do not fetch it again
        // while it loads.
        tiles.insert(address, {});
        PictureLoader::instance().fetch(address, this, [this, address](const QPixmap &picture) {
            // The view may have moved on meanwhile, and a tile dropped since then must not come
            // back.
            if (tiles.contains(address))
                tiles[address] = picture;
            update();
        });
    }
    update();
}

void MapView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.fillRect(rect(), theme::background);
    painter.fillRect(rect(), QBrush(theme::line, Qt::CrossPattern));
    const QHash<QPoint, QUrl> inView = tilesInView();
    // A tile that has not arrived draws nothing, and the crossed background shows through.
    for (const auto &[at, address] : inView.asKeyValueRange())
        painter.drawPixmap(QRect(at, QSize(tileSide, tileSide)), tiles.value(address));

    const QPointF away = pin ? project(*pin) - middle : QPointF();
    // Takes the shorter way round the world: with the pin at x = 0.98 and the middle at 0.02, 0.96
    // becomes -0.04, just to the left. Without a pin of its own the map draws it at the centre.
    const QPoint tip = rect().center() + (QPointF(std::remainder(away.x(), 1), away.y()) * worldSize()).toPoint();
    painter.drawPixmap(tip - QPoint(pinSide / 2, pinTip), pictures::named("location_pin", {pinSide, pinSide}));
}
