#pragma once

#include "classroom/ui/slides/swf/BoxEdges.h"
#include "classroom/ui/slides/swf/MovieDefinition.h"

#include <QPainter>

#include <functional>

namespace swf {

/// Paints a part of one frame. It throws Unfit when that takes more work than any slide needs.
class MoviePainter
{
public:
    /// What is costly to make, and the same in every frame of one size.
    struct Kept {
        const Instance *clip = nullptr; // the last one under an effect
        QImage clipPicture;
        std::map<int, QImage> shrunkBitmaps;
    };

    MoviePainter(const MovieDefinition &movie, Kept &kept, QImage &frame, const QRect &part);

    void paint(const Sprite &sprite, const Placement &placement);

private:
    /// Where the painting goes: the frame, or a layer of its own for a mask or for what is masked.
    struct Canvas {
        Canvas(QImage &image, QPoint origin, const QRect &part, bool isMask);

        QPainter painter;
        QTransform fromFrame;
        QRect part; // in pixels of the frame
        bool isMask;
    };
    using Painting = std::function<void()>;

    void paint(Sprite::const_iterator first, Sprite::const_iterator last, const Placement &outer);
    void paint(const Instance &instance, const Placement &outer);
    void paintGroup(const Instance &instance, const Placement &outer);
    void paintUnderEffect(const Instance &instance, const Placement &outer);
    void paintThroughStrips(const std::vector<QPolygonF> &strips, const QTransform &matrix, const QRect &home);
    void paintCharacter(int character, const Placement &placement);
    void paintShape(const Shape &shape, const Placement &placement);
    void paintArea(const Area &area, const Placement &placement, bool isLong);
    void paintBox(const QRectF &box, QBrush fill, const QTransform &matrix);
    void paintStroke(const Stroke &stroke, const Placement &placement, bool isLong);
    void paintMasked(const QRect &part, const Painting &mask, const Painting &content);
    QImage layer(const QRect &part, bool isMask, const Painting &painting);

    [[nodiscard]] QBrush brush(const Fill &fill, const Placement &placement, const QRect &pixels);
    [[nodiscard]] const QImage &bitmapAtSize(int character, const QImage &image, QSize size);
    [[nodiscard]] QRect home(const Instance &instance, const QTransform &matrix) const;
    [[nodiscard]] QImage picture(const Instance &instance, const Placement &outer, const QRect &part);
    [[nodiscard]] QRect visiblePart(const QRectF &bounds, const QTransform &matrix) const;
    void spend(double pixels);

    const MovieDefinition &movie;
    Kept &kept;
    Canvas frame;
    Canvas *canvas = &frame;
    BoxEdges boxEdges;
    int layers = 0;
    double movieScale = 1;
    double budget; // in pixels touched
};

}
