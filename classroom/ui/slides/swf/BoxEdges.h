#pragma once

#include <QMultiHash>
#include <QRectF>

#include <array>

namespace swf {

/// Where two boxes meet within a pixel, their smoothed edges would leave a pale line between them. So the later one
/// takes the whole pixel. Tables, and pictures that were cut into strips, are full of such places.
class BoxEdges
{
public:
    /// The box as it is to be painted, in pixels.
    [[nodiscard]] QRectF joined(QRectF box);

private:
    struct Edge {
        double from, to;
    };

    std::array<QMultiHash<int, Edge>, 4> earlier; // left, top, right and bottom edges, by their places
};

}
