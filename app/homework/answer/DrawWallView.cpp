#include "app/homework/answer/DrawWallView.h"

#include "platform/ui/Drag.h"
#include "platform/ui/Touch.h"

#include <QMouseEvent>
#include <QPainter>

namespace {

constexpr int widths[] = {5, 20, 30, 40};
constexpr Qt::GlobalColor colours[] = {Qt::white, Qt::blue, Qt::red, Qt::black, Qt::green};
constexpr double settling = 20;     // points that a palm may slide before it rests
constexpr double smallestScale = 2; // a drawing is looked at more closely than it was made

template <typename Stroke>
void moveLast(std::vector<Stroke> &from, std::vector<Stroke> &to)
{
    if (from.empty())
        return;
    to.push_back(std::move(from.back()));
    from.pop_back();
}

double extent(const QPolygonF &line)
{
    const QSizeF size = line.boundingRect().size();
    return size.width() + size.height();
}

}

DrawWallView::DrawWallView(QWidget *parent) : QWidget(parent) { hearEachFinger(this); }

void DrawWallView::setPicture(const QImage &drawing)
{
    background = drawing.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < background.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(background.scanLine(y));
        for (int x = 0; x < background.width(); ++x)
            line[x] = qRgba(qRed(line[x]), qGreen(line[x]), qBlue(line[x]),
                            std::max({qRed(line[x]), qGreen(line[x]), qBlue(line[x])}));
    }
    layBackground();
    update();
}

bool DrawWallView::isDrawing(const QImage &picture)
{
    constexpr int side = 64;
    constexpr int black = 8; // as far as JPEG keeps it; the darkest photo is lighter
    const QImage sample = picture.scaled(side, side).convertToFormat(QImage::Format_Grayscale8);
    const uchar *first = sample.constBits();
    return std::count_if(first, first + sample.sizeInBytes(), [](uchar grey) { return grey < black; })
        > side * side / 2;
}

QPen DrawWallView::pen() const
{
    return {colours[colour], double(widths[width]), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin};
}

bool DrawWallView::event(QEvent *event)
{
    switch (event->type()) {
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd: follow(static_cast<QTouchEvent *>(event)->points()); return true;
    case QEvent::TouchCancel: endStroke(); return true;
    default: return QWidget::event(event);
    }
}

// A finger goes on drawing when the palm comes to rest on the paper. As a mouse it would end there. When the palm was
// there first, it gives way to the finger that writes.
void DrawWallView::follow(const QList<QEventPoint> &fingers)
{
    for (const QEventPoint &point : fingers) {
        if (point.state() == QEventPoint::Pressed) {
            lines[point.id()].clear();
            settled = current.size();
        }
        const auto line = lines.find(point.id());
        if (line == lines.end())
            continue;
        line->append(point.position());
        if (current.isEmpty() ? point.state() == QEventPoint::Pressed : takesOver(point)) {
            finger = point.id();
            current = *line;
            lines = {{finger, current}};
            settled = 0;
        }
        if (point.id() != finger)
            continue;
        drawTo(point.position());
        if (point.state() == QEventPoint::Released)
            endStroke();
    }
}

// One that has come further than the other, which has only settled, or has drawn a dot while that lay still.
bool DrawWallView::takesOver(const QEventPoint &point) const
{
    if (point.id() == finger || extent(current) > settling)
        return false;
    if (point.state() == QEventPoint::Released)
        return extent(current.mid(settled)) <= Drag::slop / 2;
    return extent(lines[point.id()]) > std::max<double>(Drag::slop, extent(current));
}

void DrawWallView::mouseMoveEvent(QMouseEvent *event)
{
    if (event->buttons() == Qt::LeftButton)
        drawTo(event->position());
}

void DrawWallView::drawTo(QPointF point)
{
    current.append(point);
    update();
}

void DrawWallView::endStroke()
{
    if (current.isEmpty())
        return;
    strokes.push_back({std::exchange(current, {}), pen()});
    update();
}

void DrawWallView::revocation()
{
    moveLast(strokes, undone);
    update();
}

void DrawWallView::refrom()
{
    moveLast(undone, strokes);
    update();
}

void DrawWallView::clear()
{
    background = {};
    strokes.clear();
    undone.clear();
    current.clear();
    width = colour = 0;
    update();
}

// Strokes stay where they are drawn, and so does what they are drawn on.
void DrawWallView::resizeEvent(QResizeEvent *)
{
    if (!hasNewStrokes()) {
        sheet = {};
        layBackground();
    }
    sheet = sheet.expandedTo(size());
}

void DrawWallView::layBackground()
{
    frame.setSize(QSizeF(background.size()).scaled(size(), Qt::KeepAspectRatio));
    frame.moveCenter(QRectF(rect()).center());
}

void DrawWallView::paint(QPainter &painter) const
{
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.drawImage(frame, background);
    const auto draw = [&painter](const Stroke &stroke) {
        painter.setPen(stroke.pen);
        painter.drawPolyline(stroke.points);
        if (!stroke.points.isEmpty()) // a decimal point has no line
            painter.drawPoint(stroke.points.first());
    };
    std::ranges::for_each(strokes, draw);
    draw({current, pen()});
}

void DrawWallView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    paint(painter);
}

QImage DrawWallView::picture() const
{
    const double scale = std::max(smallestScale, devicePixelRatioF());
    QImage picture(sheet.expandedTo(size()) * scale, QImage::Format_RGB32);
    picture.fill(Qt::black);
    QPainter painter(&picture);
    painter.scale(scale, scale);
    paint(painter);
    return picture;
}
