#pragma once

#include "classroom/ui/slides/swf/Characters.h"

class QPainter;

namespace swf {

/// A colour or a gradient under a colour transform.
[[nodiscard]] QBrush tinted(const QBrush &brush, const ColourTransform &colours);

/// Blending four neighbours is not enough for a bitmap that is shown at less than half its size: it is shrunk first.
[[nodiscard]] QSize sizeToShow(QSize size, const BitmapFill &fill, const Placement &placement);

/// A bitmap as a brush for a shape whose coordinates the matrix takes to pixels, of which these are to be filled.
[[nodiscard]] QBrush bitmapBrush(QImage image, const BitmapFill &fill, const Placement &placement, const QRect &pixels);

/// Fills those pixels of a path, smoothed, in small tiles. Qt goes through a whole path for every few rows of pixels,
/// and through a row once for each edge in it: a page full of slanted lines would take seconds.
void fillInTiles(QPainter &painter, const QPainterPath &path, const QBrush &brush, const QRect &pixels);

/// Fills triangle strips, with hard edges.
void fillStrips(QPainter &painter, const std::vector<QPolygonF> &strips, const QBrush &brush);

}
