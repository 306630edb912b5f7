/*
 * Lets a finger set a crop frame over a photo. The frame is kept in parts of area(), which is the
 * view itself for a free shape and the parent for a square; lines() turns it into points, and
 * visibleRect() into parts of the photo. A drag notes the held edges and the frame at its start,
 * and each move works out the new frame from that start, so that limits and rounding do not add
 * up. The first resize sets the initial frame. A square needs a parent widget before it is
 * measured.
 */
#include "app/common/views/CropView.h"

#include "platform/pictures/PictureEncoding.h"
#include "platform/ui/Drag.h"
#include "platform/ui/Theme.h"

#include <QPainter>

namespace {

constexpr double inset = 15;   // of the first frame, in points
constexpr double closest = 24; // that two lines come
constexpr double reach = 22;   // of a finger
constexpr int cornerLength = 18;
constexpr double mostPixels = 2048 * 2048; // a larger photo shows nothing more in the window

QImage scaled(const QImage &photo, QSizeF size)
{
    return photo.scaled(reduced(size, mostPixels), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QRectF partOf(const QRectF &whole, const QRectF &inside)
{
    // For a whole of 200 by 100 at the origin, a rectangle at (50, 25) of 100 by 50 gives (0.25,
    // 0.25, 0.5, 0.5). The whole must not be empty, as its sides divide.
    return {(inside.x() - whole.x()) / whole.width(), (inside.y() - whole.y()) / whole.height(),
            inside.width() / whole.width(), inside.height() / whole.height()};
}

// The nearer of two lines, when a finger there reaches it.
Qt::Edges reached(double at, double first, double last, Qt::Edge firstEdge, Qt::Edge lastEdge)
{
    // With lines at 10 and 200, a finger at 25 is 15 from the first and takes it; at 100 it is
    // beyond reach of both and takes none.
    const double toFirst = std::abs(at - first);
    const double toLast = std::abs(at - last);
    return std::min(toFirst, toLast) > reach ? Qt::Edges() : toFirst < toLast ? firstEdge : lastEdge;
}

}

CropView::CropView(const QImage &picture, CropShape wanted) : photo(scaled(picture, picture.size())), shape(wanted)
{
    auto *drag = new Drag(this, Drag::Axis::Any);
    drag->mayBegin = [this](QPoint start, QPoint) {
        // An enlarged photo is moved under a square that leaves nothing beside it to take hold of.
        const bool isFree = area() == rect() || std::max(frame.width(), frame.height()) < 1;
        // A free frame moves by its lines alone; a square can also be taken anywhere inside while
        // it has room to move.
        return linesAt(start) != Qt::Edges() || (shape == CropShape::Square && isFree && lines().contains(start));
    };
    connect(drag, &Drag::began, this, [this](QPoint at) {
        held = linesAt(at);
        frameBefore = frame;
    });
    connect(drag, &Drag::moved, this, shape == CropShape::Square ? &CropView::moveSquare : &CropView::moveLines);
}

// A square stays where it is seen while the photo is enlarged and moved.
QRect CropView::area() const { return shape == CropShape::Square ? parentWidget()->rect().translated(-pos()) : rect(); }

QRectF CropView::lines() const
{
    const QRect whole = area();
    return {whole.x() + frame.x() * whole.width(), whole.y() + frame.y() * whole.height(),
            frame.width() * whole.width(), frame.height() * whole.height()};
}

// Measured against the view's own rectangle, which the photo fills, and not against area(). For a
// free shape the result equals the frame.
QRectF CropView::visibleRect() const { return partOf(rect(), lines()); }

// The product is taken in 64 bits, as a long photo could exceed an int. At a width of 400 a photo
// of 1500 by 2000 gives 533. The photo must not be empty.
int CropView::heightForWidth(int width) const { return int(qint64(width) * photo.height() / photo.width()); }

// Rounding goes outwards to whole points, and the intersection then keeps the result on the
// parent.
QRect CropView::square() const { return lines().translated(pos()).toAlignedRect() & parentWidget()->rect(); }

Qt::Edges CropView::linesAt(QPointF at) const
{
    // The widened rectangle is checked first, because each line would otherwise be reached along
    // its endless extension. Near a corner one edge of each axis is returned, so both move
    // together.
    const QRectF now = lines();
    if (!now.adjusted(-reach, -reach, reach, reach).contains(at))
        return {};
    return reached(at.x(), now.left(), now.right(), Qt::LeftEdge, Qt::RightEdge)
        | reached(at.y(), now.top(), now.bottom(), Qt::TopEdge, Qt::BottomEdge);
}

void CropView::moveLines(QPointF offset)
{
    const QPointF by(offset.x() / width(), offset.y() / height());
    // Two lines stay 24 points apart, but never need more than half the photo: at a width of 240
    // that is 0.1, while at 40 it would be 0.6 and becomes 0.5.
    const QSizeF least(std::min(closest / width(), 0.5), std::min(closest / height(), 0.5));
    frame = frameBefore;
    // The opposite line limits the move first, then the photo's edge. With the right line at 0.9
    // and a least width of 0.1, the left one stops at 0.8.
    if (held & Qt::LeftEdge)
        frame.setLeft(std::max(0.0, std::min(frame.right() - least.width(), frame.left() + by.x())));
    if (held & Qt::RightEdge)
        frame.setRight(std::min(1.0, std::max(frame.left() + least.width(), frame.right() + by.x())));
    if (held & Qt::TopEdge)
        frame.setTop(std::max(0.0, std::min(frame.bottom() - least.height(), frame.top() + by.y())));
    if (held & Qt::BottomEdge)
        frame.setBottom(std::min(1.0, std::max(frame.top() + least.height(), frame.bottom() + by.y())));
    update();
}

// A line makes the square grow or shrink around its middle; anywhere else it moves as a whole.
void CropView::moveSquare(QPointF offset)
{
    // Outwards is positive for every line. At a corner two edges are held, and the horizontal
    // movement decides.
    const double outwards = held & Qt::LeftEdge ? -offset.x()
        : held & Qt::RightEdge                  ? offset.x()
        : held & Qt::TopEdge                    ? -offset.y()
        : held & Qt::BottomEdge                 ? offset.y()
                                                : 0;
    const QRectF whole = area(), seen = whole & rect(); // an enlarged photo may end within the area
    const QRectF room = partOf(whole, seen);
    // The middle stays, so each point outwards adds two: a side of 100 pulled by 10 becomes 120.
    // The visible photo has the last word, even below the least side.
    const double side =
        std::min({std::max(closest, frameBefore.width() * whole.width() + 2 * outwards), seen.width(), seen.height()});
    // Square in points, not in parts: on an area of 300 by 400 a side of 150 is 0.5 by 0.375.
    frame.setSize({side / whole.width(), side / whole.height()});
    frame.moveCenter(frameBefore.center()
                     + (held ? QPointF() : QPointF(offset.x() / whole.width(), offset.y() / whole.height())));
    // Comes after the sizing, which made the square no larger than the room, so the limits cannot
    // cross. A square that grows at the photo's edge is pushed inwards.
    frame.moveTo(std::max(room.left(), std::min(frame.x(), room.right() - frame.width())),
                 std::max(room.top(), std::min(frame.y(), room.bottom() - frame.height())));
    update();
}

void CropView::resizeEvent(QResizeEvent *)
{
    // The frame is null only until the first size is known. Starting from the whole area with no
    // line held, moveSquare() cuts it down to the largest square on the visible photo: 200 for a
    // photo of 300 by 200 seen whole.
    if (frame.isNull() && shape == CropShape::Square) {
        frameBefore = {0, 0, 1, 1};
        moveSquare({});
    } else if (frame.isNull()) {
        // At a width of 300 the inset is 0.05 on each side; the bound of a quarter leaves a tiny
        // photo half its width.
        const double across = std::min(inset / width(), 0.25);
        const double down = std::min(inset / height(), 0.25);
        frame = {across, down, 1 - 2 * across, 1 - 2 * down};
    }
    // Scaled to device pixels, so that it is sharp on a dense screen.
    shown = QPixmap::fromImage(scaled(photo, QSizeF(size()) * devicePixelRatioF()));
}

void CropView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, shown.width() < width()); // it is enlarged beyond its points
    painter.drawPixmap(rect(), shown);
    const QRect inside = lines().toRect();
    painter.setClipRegion(QRegion(rect()) - inside);
    painter.fillRect(rect(), QColor(0, 0, 0, 130));
    painter.setClipping(false);
    painter.setPen(theme::accent); // most photos are of white paper
    painter.drawRect(inside);
    painter.setPen(QPen(theme::accent, 4));
    // The signs point from each corner into the frame: at the top right the strokes run left and
    // down.
    for (const auto &[corner, x, y] : {std::tuple(inside.topLeft(), 1, 1),
                                       {inside.topRight(), -1, 1},
                                       {inside.bottomLeft(), 1, -1},
                                       {inside.bottomRight(), -1, -1}}) {
        painter.drawLine(corner, corner + QPoint(x * cornerLength, 0));
        painter.drawLine(corner, corner + QPoint(0, y * cornerLength));
    }
}
