/*
 * Makes brushes from fills and paints paths and triangle strips with them. A bitmap goes through
 * bitmapBrush(), which cuts or extends it to the pixels that are needed, unless it repeats, and
 * then tints it. fillInTiles() cuts a path into rows with allFolded() and each row into tiles with
 * a second call, which works because each call swaps x and y. Bitmap pixels are handled as QRgb,
 * so the images must have 32 bits a pixel.
 */
#include "classroom/ui/slides/swf/Brushes.h"

#include <QLineF>
#include <QPainter>

namespace swf {
namespace {

// Qt's brushes always repeat. Here the outermost pixels go on instead, as far as they are needed.
QImage stretchedTo(const QImage &image, const QRect &needed)
{
    QImage part(needed.size(), image.format());
    for (int y = 0; y < part.height(); ++y) {
        const int row = std::clamp(needed.y() + y, 0, image.height() - 1), last = image.width() - 1;
        const auto *from = reinterpret_cast<const QRgb *>(image.constScanLine(row));
        auto *to = reinterpret_cast<QRgb *>(part.scanLine(y));
        for (int x = needed.left(), end = needed.right(); x <= end; ++x)
            *to++ = from[std::clamp(x, 0, last)];
    }
    return part;
}

QImage tinted(QImage image, const ColourTransform &colours)
{
    if (colours == ColourTransform())
        return image;
    // Undoes the multiplication by alpha, as the transform works on plain colours. Rows of 32-bit
    // pixels have no padding, so they can be walked as one run.
    image.convertTo(QImage::Format_ARGB32);
    auto *pixels = reinterpret_cast<QRgb *>(image.bits());
    // Clear pixels are left alone, or an added alpha would make them appear.
    std::transform(pixels, pixels + image.width() * image.height(), pixels,
                   [&](QRgb pixel) { return qAlpha(pixel) ? colours.map(pixel) : pixel; });
    return std::move(image).convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

QPolygonF turned(const QPolygonF &polygon) { return QTransform(0, 1, 1, 0, 0, 0).map(polygon); }

// What lies between two heights. The rest is folded onto them, where it covers nothing.
QPolygonF folded(const QPolygonF &polygon, double top, double bottom)
{
    QPolygonF part;
    for (qsizetype i = 0; i < polygon.size(); ++i) {
        // The first point follows the last one, so the polygon counts as closed.
        const QPointF to = polygon[i], from = polygon[(i ? i : polygon.size()) - 1];
        const bool falls = from.y() < to.y();
        // Crossings go in the order of travel: from (0, 0) to (10, 20), cut at 5 and 15, come
        // (2.5, 5), (7.5, 15) and then the end, folded to (10, 15).
        for (const double y : {falls ? top : bottom, falls ? bottom : top})
            if ((from.y() < y) != (to.y() < y) && from.y() != to.y())
                part.append({from.x() + (to.x() - from.x()) * (y - from.y()) / (to.y() - from.y()), y});
        part.append({to.x(), std::clamp(to.y(), top, bottom)});
    }
    return part;
}

QList<QPolygonF> allFolded(const QList<QPolygonF> &polygons, double top, double bottom)
{
    QList<QPolygonF> parts;
    for (const QPolygonF &polygon : polygons)
        if (const QRectF bounds = polygon.boundingRect(); bounds.bottom() > top && bounds.top() < bottom)
            parts.append(turned(folded(polygon, top, bottom)));
    return parts;
}

}

QSize sizeToShow(QSize size, const BitmapFill &fill, const Placement &placement)
{
    const auto side = [&](int length, QPointF direction) {
        const double scale = (fill.matrix * placement.matrix).map(QLineF({}, direction)).length();
        // At a scale of 0.25 a side of 1000 becomes 251, and no side falls to 0.
        return fill.smooth && scale < 0.5 ? std::max(1, int(length * scale + 1)) : length;
    };
    return {side(size.width(), {1, 0}), side(size.height(), {0, 1})};
}

QBrush tinted(const QBrush &brush, const ColourTransform &colours)
{
    const auto mapped = [&](const QColor &colour) { return QColor::fromRgba(colours.map(colour.rgba())); };
    if (colours == ColourTransform() || brush.style() == Qt::NoBrush)
        return brush;
    if (!brush.gradient())
        return mapped(brush.color());
    QGradient gradient = *brush.gradient();
    QGradientStops stops = gradient.stops();
    for (QGradientStop &stop : stops)
        stop.second = mapped(stop.second);
    gradient.setStops(stops);
    QBrush result(gradient);
    // A brush made from a gradient starts without a transform, so the old one is put back.
    result.setTransform(brush.transform());
    return result;
}

QBrush bitmapBrush(QImage image, const BitmapFill &fill, const Placement &placement, const QRect &pixels)
{
    constexpr int longestStretch = 2048;
    QTransform matrix = fill.matrix;
    if (!(matrix * placement.matrix).isInvertible())
        return {};
    if (!fill.repeats) {
        const QRectF needed = (matrix * placement.matrix).inverted().mapRect(QRectF(pixels)).adjusted(-1, -1, 1, 1);
        // Limited to 2048 pixels around the bitmap, or one that is shown very small would need a
        // huge image.
        const QRect part = (needed & QRectF(image.rect() + (QMargins() + longestStretch))).toAlignedRect();
        if (part.isEmpty())
            return {};
        image = stretchedTo(image, part);
        // The image now begins at the corner of the part, so the matrix moves it back there.
        matrix.translate(part.x(), part.y());
    }
    QBrush brush(tinted(std::move(image), placement.colours));
    brush.setTransform(matrix);
    return brush;
}

void fillInTiles(QPainter &painter, const QPainterPath &path, const QBrush &brush, const QRect &pixels)
{
    constexpr int width = 128, height = 16;
    const QTransform matrix = painter.transform();
    QBrush fill = brush;
    // The path is turned into pixels and the painter's matrix is reset, so the brush has to carry
    // that matrix itself.
    fill.setTransform(brush.transform() * matrix);
    painter.resetTransform();
    painter.setRenderHint(QPainter::Antialiasing);
    const QList<QPolygonF> polygons = path.toSubpathPolygons(matrix);
    for (int top = pixels.top(); top <= pixels.bottom(); top += height) {
        // Tiles meet on whole pixels, so smoothing leaves no line between them. The last ones may
        // reach past the given pixels.
        const QList<QPolygonF> row = allFolded(polygons, top, top + height);
        for (int left = pixels.left(); left <= pixels.right(); left += width) {
            QPainterPath tile;
            tile.setFillRule(path.fillRule());
            for (const QPolygonF &polygon : allFolded(row, left, left + width))
                tile.addPolygon(polygon);
            painter.fillPath(tile, fill);
        }
    }
    painter.setTransform(matrix);
}

// Triangle by triangle: in one path, those that overlap and turn the other way would cancel each other.
void fillStrips(QPainter &painter, const std::vector<QPolygonF> &strips, const QBrush &brush)
{
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(Qt::NoPen);
    painter.setBrush(brush);
    // A strip of n points gives n - 2 triangles, each sharing two points with the one before;
    // fewer than three points give none.
    for (const QPolygonF &strip : strips)
        for (qsizetype i = 0; i + 3 <= strip.size(); ++i)
            painter.drawConvexPolygon(strip.constData() + i, 3);
}

}
