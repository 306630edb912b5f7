/*
 * Pushes the sides of a box out to whole pixels where they touch a box that came earlier. Each
 * call looks its sides up among the opposite ones stored so far and then stores its own, so the
 * result depends on the order of calls on one object.
 */
#include "classroom/ui/slides/swf/BoxEdges.h"

#include <cmath>

namespace swf {

QRectF BoxEdges::joined(QRectF box)
{
    constexpr int mostBoxes = 5000; // each is compared with the others
    constexpr double nothing = 0.01;
    if (earlier[0].size() >= mostBoxes || std::min(box.width(), box.height()) < 2) // a thin line would thicken
        return box;
    const auto [left, top, right, bottom] = std::array{box.left(), box.top(), box.right(), box.bottom()};
    const Edge across{left, right}, down{top, bottom};
    // Edges are grouped by eighths of a pixel: 10.02 and 10.05 both give 80.
    const auto placeOf = [](double place) { return int(std::lround(place * 8)); };
    const auto meets = [&](std::size_t opposite, double place, Edge own) {
        const auto edges = earlier[opposite].equal_range(placeOf(place));
        return std::any_of(edges.first, edges.second,
                           [=](const Edge &other) { return other.from < own.to && own.from < other.to; });
    };
    if (meets(2, left, down))
        box.setLeft(std::floor(left + nothing));
    if (meets(3, top, across))
        box.setTop(std::floor(top + nothing));
    if (meets(0, right, down))
        box.setRight(std::ceil(right - nothing));
    if (meets(1, bottom, across))
        box.setBottom(std::ceil(bottom - nothing));
    // The places are stored as they were given, not as widened, so that later boxes are compared
    // with the true positions.
    earlier[0].insert(placeOf(left), down);
    earlier[1].insert(placeOf(top), across);
    earlier[2].insert(placeOf(right), down);
    earlier[3].insert(placeOf(bottom), across);
    return box;
}

}
