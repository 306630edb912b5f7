#pragma once

#include "classroom/ui/documents/BKAnno.h"

class QPainter;

/// Where a page lies in its view, and so where its annotations are painted.
struct PageMapping {
    double scaleX = 1, scaleY = 1; // points for each unit of the page; lines and letters follow scaleX
    double offX = 0, offY = 0;

    [[nodiscard]] QPointF map(QPointF point) const { return {point.x() * scaleX + offX, point.y() * scaleY + offY}; }
    [[nodiscard]] QRectF map(const QRectF &rect) const
    {
        return QRectF(map(rect.topLeft()), map(rect.bottomRight())).normalized();
    }

    /// Pointers and cleaners leave no mark.
    void paint(QPainter &painter, const BKAnnoBase &anno) const;

    bool operator==(const PageMapping &) const = default;
};
