#pragma once

#include <QColor>
#include <QPolygonF>

#include <memory>

// What a presenter draws on a page. Lengths are the page's own units, from its top left corner.

enum class BKAnnoType { Point = 1, FreePen, Cleaner, Text, Circle, Rect, Line, LineEx, PointEx, FreePenEx };

struct BKAnnoBase {
    virtual ~BKAnnoBase() = default;
    [[nodiscard]] virtual BKAnnoType type() const = 0;

    qint64 annoID = 0;
    quint32 pageID = 0;
    quint32 docID = 0;
};

using BKAnnoPtr = std::shared_ptr<BKAnnoBase>;

template <BKAnnoType kind, class Base = BKAnnoBase>
struct BKAnnoOf : Base {
    [[nodiscard]] BKAnnoType type() const override { return kind; }
};

struct BKAnnoOutline : BKAnnoBase {
    quint8 lineSize = 0;
    QColor lineColor;
};

struct BKAnnoPoint : BKAnnoOf<BKAnnoType::Point> {
    QPointF point;
};

struct BKAnnoPointEx : BKAnnoOf<BKAnnoType::PointEx, BKAnnoPoint> {
    quint8 pointType = 0; // 0 is a cross, any other an arrow
};

struct BKAnnoFreePen : BKAnnoOf<BKAnnoType::FreePen, BKAnnoOutline> {
    QPolygonF points;
    bool isHighlight = false;
};

/// A stroke that comes in pieces, while it is drawn.
struct BKAnnoFreePenEx : BKAnnoOf<BKAnnoType::FreePenEx, BKAnnoFreePen> {
    enum Step : quint8 { Whole, First, Further, Last };
    quint8 stepType = Whole;
};

struct BKAnnoCleaner : BKAnnoOf<BKAnnoType::Cleaner> {
    qint64 removedAnnoID = 0;
};

struct BKAnnoText : BKAnnoOf<BKAnnoType::Text> {
    QString text;
    QColor textColor;
    quint8 fontSize = 0;
    QPointF point; // its top left corner
};

struct BKAnnoCircle : BKAnnoOf<BKAnnoType::Circle, BKAnnoOutline> {
    QRectF rect; // as a rule from the bottom left corner, with a negative height
};

struct BKAnnoRect : BKAnnoOf<BKAnnoType::Rect, BKAnnoOutline> {
    QRectF rect;
};

struct BKAnnoLine : BKAnnoOf<BKAnnoType::Line, BKAnnoOutline> {
    QPointF startPoint, endPoint;
};

struct BKAnnoLineEx : BKAnnoOf<BKAnnoType::LineEx, BKAnnoLine> {
    enum Style : quint8 { Plain, Dashed, Arrow };
    quint8 lineType = Plain;
};
