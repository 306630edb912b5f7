/*
 * Paints annotations, given in units of the page, at their place in the view. The method paint
 * finds the kind by dynamic_cast and passes strokes, texts and lines to helpers, while circles and
 * boxes are drawn on the spot. Strokes are painted in short pieces for speed, and a long
 * highlighter goes through a sheet of its own before it reaches the view.
 */
#include "classroom/ui/documents/PageMapping.h"

#include <QPainter>
#include <QPainterPath>

#include <cmath>

namespace {

QPen penOf(const BKAnnoOutline &anno, const PageMapping &page)
{
    return {anno.lineColor, anno.lineSize * page.scaleX, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin};
}

// Qt's time for one line grows with the square of its crossings: a scribble of some thousand points took seconds.
constexpr qsizetype pointsAtOnce = 24;

// Smoothing makes a long line take a hundred times as long. Where one goes to and fro over the whole page that often,
// nobody sees its edges.
constexpr double longestSmoothed = 100'000;

double lengthOf(const QPolygonF &points)
{
    double length = 0;
    for (qsizetype i = 1; i < points.size(); ++i)
        length += QLineF(points[i - 1], points[i]).length();
    return length;
}

// Neighbouring pieces share a point, so the line has no gaps: 50 points give pieces that start at
// 0, 23 and 46 and hold 24, 24 and 4 points. A single point makes no line and is drawn as a dot;
// an empty list draws nothing.
void paintInPieces(QPainter &painter, const QPolygonF &points, const QPen &pen)
{
    painter.setRenderHint(QPainter::Antialiasing, lengthOf(points) < longestSmoothed);
    painter.setPen(pen);
    if (points.size() == 1)
        painter.drawPoint(points.first());
    for (qsizetype first = 0; first + 1 < points.size(); first += pointsAtOnce - 1)
        painter.drawPolyline(points.constData() + first, int(std::min(pointsAtOnce, points.size() - first)));
}

// Opaque on a sheet of its own, so that it is no darker where its pieces overlap.
QImage sheetWith(const QPolygonF &points, const QPen &pen, const QRect &part, double pixelRatio)
{
    QImage sheet(part.size() * pixelRatio, QImage::Format_ARGB32_Premultiplied);
    sheet.setDevicePixelRatio(pixelRatio);
    sheet.fill(Qt::transparent);
    QPainter painter(&sheet);
    // The points are in coordinates of the view; this puts the corner of the part on the corner of
    // the sheet.
    painter.translate(-part.topLeft());
    paintInPieces(painter, points, pen);
    return sheet;
}

void paintStroke(QPainter &painter, const BKAnnoFreePen &anno, const PageMapping &page)
{
    // Round caps hide the joints between the pieces and make the dot of a single point round.
    const QPen pen(anno.lineColor, anno.lineSize * page.scaleX, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    const QPolygonF points = QTransform(page.scaleX, 0, 0, page.scaleY, page.offX, page.offY).map(anno.points);
    painter.setOpacity(anno.isHighlight ? 0.3 : 1);
    // A highlighter of up to 24 points is painted as one piece and needs no sheet. For a longer
    // one the 0.3 is applied once, to the finished sheet. The sheet covers the bounds of the
    // stroke, widened for the pen and cut to the painter's window, so a stroke that runs far
    // outside does not ask for a huge image, and one wholly outside is skipped.
    if (!anno.isHighlight || points.size() <= pointsAtOnce) {
        paintInPieces(painter, points, pen);
    } else if (const QRectF part = (points.boundingRect() + (QMarginsF() + (pen.widthF() + 1))) & painter.window();
               !part.isEmpty()) {
        const QRect whole = part.toAlignedRect();
        painter.drawImage(whole.topLeft(), sheetWith(points, pen, whole, painter.device()->devicePixelRatioF()));
    }
    painter.setOpacity(1);
}

void paintLine(QPainter &painter, const BKAnnoLine &anno, int style, const PageMapping &page)
{
    const QPointF start = page.map(anno.startPoint), end = page.map(anno.endPoint);
    QPen pen = penOf(anno, page);
    QPainterPath path(start);
    path.lineTo(end);
    if (style == BKAnnoLineEx::Dashed) {
        // A pen 2 points wide gives 1.5 widths, so dashes and gaps of 3 points. The lower bound of
        // 1 keeps a pen of width 0 from dividing by zero.
        const double threePoints = 3 / std::max(pen.widthF(), 1.); // Qt counts in widths of the pen
        pen.setDashPattern({threePoints, threePoints});
    } else if (style == BKAnnoLineEx::Arrow) {
        const double angle = std::atan2(end.y() - start.y(), end.x() - start.x());
        // For a line to the right at scaleX 1, back is (-8, 0) and aside (0, -8), so the two arms
        // end 8 points behind the tip, 8 above and 8 below it. The fraction is cut off: a scaleX
        // of 1.2 gives 9, not 9.6. When both ends are the same point, the angle is 0 and the arrow
        // points right.
        const QPointF back = -int(8 * page.scaleX) * QPointF(std::cos(angle), std::sin(angle));
        const QPointF aside(-back.y(), back.x());
        path.addPolygon(QList{end + back + aside, end, end + back - aside});
    }
    painter.strokePath(path, pen);
}

void paintText(QPainter &painter, const BKAnnoText &anno, const PageMapping &page)
{
    // Letters of a whole size, scaled, keep the width that they have on the presenter's page.
    constexpr int size = 64, far = 1 << 20;
    QFont font = painter.font();
    font.setPixelSize(size);
    font.setHintingPreference(QFont::PreferNoHinting);
    painter.save();
    painter.translate(page.map(anno.point));
    // A font size of 16 at scaleX 2 gives 32 / 64 = 0.5, so the letters of 64 pixels come out at
    // 32 points.
    painter.scale(anno.fontSize * page.scaleX / size, anno.fontSize * page.scaleX / size);
    painter.setFont(font);
    painter.setPen(anno.textColor);
    // Text is clipped to its box, hence one far larger than a page. There is no word wrap, so
    // lines break only at line feeds; without the carriage returns, a pair of both counts as one
    // break.
    painter.drawText(QRect(0, 0, far, far), Qt::AlignTop | Qt::AlignLeft, QString(anno.text).remove('\r'));
    painter.restore();
}

}

void PageMapping::paint(QPainter &painter, const BKAnnoBase &anno) const
{
    // Set again for each annotation, because a very long stroke turns smoothing off on the painter
    // it is given.
    painter.setRenderHint(QPainter::Antialiasing);
    if (const auto *stroke = dynamic_cast<const BKAnnoFreePen *>(&anno)) {
        paintStroke(painter, *stroke, *this);
    } else if (const auto *text = dynamic_cast<const BKAnnoText *>(&anno)) {
        paintText(painter, *text, *this);
    } else if (const auto *line = dynamic_cast<const BKAnnoLine *>(&anno)) {
        const auto *styled = dynamic_cast<const BKAnnoLineEx *>(line);
        paintLine(painter, *line, styled ? styled->lineType : 0, *this);
    } else if (const auto *circle = dynamic_cast<const BKAnnoCircle *>(&anno)) {
        painter.setPen(penOf(*circle, *this));
        painter.drawEllipse(map(circle->rect));
    } else if (const auto *box = dynamic_cast<const BKAnnoRect *>(&anno)) {
        painter.setPen(penOf(*box, *this));
        painter.drawRect(map(box->rect));
    }
}
