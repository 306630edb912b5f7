#pragma once

#include "classroom/ui/slides/swf/BitReader.h"

class QPainter;

namespace swf {

/// The filters of an instance. Bevels, convolutions and glows of several colours are passed over.
[[nodiscard]] std::vector<Filter> readFilters(BitReader &in);

/// How far they reach beyond the instance, in pixels of the movie.
[[nodiscard]] double reachOf(const std::vector<Filter> &filters);

/// Lays a picture on what the painter has painted, in one of a movie's ways. The two that only count within a group are
/// as plain as the first.
void blend(QPainter &painter, QPoint place, const QImage &picture, int way);

/// The premultiplied picture, shown with so many pixels for one of the movie, behind its filters.
[[nodiscard]] QImage filtered(QImage picture, const std::vector<Filter> &filters, double scale);

}
