#pragma once

#include <QPolygonF>

#include <string_view>
#include <vector>

/// The geometry of what moves on a slide. Progress runs from 0 to 1.
namespace slides {

using Strips = std::vector<QPolygonF>; // triangle strips

/// How far from its place a clip that flies in is, in twips, on a movie of that size in pixels.
[[nodiscard]] QPointF flyOffset(std::string_view direction, QSize movie, double progress);

/// An effect uncovers its clip through a mask, or else fades it in.
constexpr int fadeIn = 1;
[[nodiscard]] int clipEffectKind(std::string_view type, std::string_view direction);
/// What is seen of a clip with these bounds.
[[nodiscard]] Strips clipMask(int kind, const QRectF &bounds, double progress);

/// 0 for a name that is none.
[[nodiscard]] int pageTransitionKind(std::string_view name);
/// What is still hidden of a page that comes into view.
[[nodiscard]] Strips pageCover(int kind, const QRectF &frame, double progress, int tick);

}
