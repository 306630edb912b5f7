/*
 * Turns the pen records of shapes, morph shapes and glyphs into layers of painter paths. Tracer
 * follows the pen and hands each edge to the fill on its left, the fill on its right and the
 * stroke along it; when new styles come or the records end, it joins the collected edges into
 * outlines and closes the layer. For a morph shape, Goal reads the end records in step with those
 * of the start and moves each edge part of the way.
 */
#include "classroom/ui/slides/swf/Shapes.h"

#include "classroom/ui/slides/swf/Styles.h"

#include <QHash>
#include <QLineF>

#include <optional>

namespace swf {
namespace {

constexpr std::size_t mostParts = 100'000; // records and styles of one shape
// Checked before each edge. Steps have at most 17 bits, so the sums that follow stay well within
// an int.
constexpr int farthest = 1 << 27;

enum Change { Move = 1, LeftFill = 2, RightFill = 4, Line = 8, NewStyles = 16 };

struct Edge {
    QPoint from, to;
    std::optional<QPoint> control;

    [[nodiscard]] Edge reversed() const { return {to, from, control}; }
    // A straight edge offers its midpoint as control, so that it can morph into a curve.
    [[nodiscard]] QPoint middle() const { return control.value_or((from + to) / 2); }
    [[nodiscard]] bool isUpright() const { return !control && (from.x() == to.x() || from.y() == to.y()); }
    [[nodiscard]] double length() const
    {
        // Measured along the control point, which is never shorter than the curve itself.
        return QLineF(from, control.value_or(to)).length() + QLineF(control.value_or(to), to).length();
    }

    void addTo(QPainterPath &path) const
    {
        if (path.elementCount() == 0 || path.currentPosition() != QPointF(from))
            path.moveTo(from);
        if (control)
            path.quadTo(*control, to);
        else
            path.lineTo(to);
    }
};

// The edges of an area come in any order. This joins them end to start.
QPainterPath outline(const std::vector<Edge> &edges)
{
    QMultiHash<QPoint, const Edge *> starting;
    // Inserted from the back, because take() gives the latest entry first: edges with the same
    // start thus come out in their original order.
    for (auto edge = edges.rbegin(); edge != edges.rend(); ++edge)
        starting.insert(edge->from, &*edge);
    QPainterPath path;
    // Each edge is taken out once. A chain ends where no edge starts at its last point, and the
    // outer loop then opens the next one.
    for (const Edge &first : edges)
        for (const Edge *edge = starting.take(first.from); edge; edge = starting.take(edge->to))
            edge->addTo(path);
    return path;
}

std::size_t partsOf(const Fill &fill)
{
    const auto *brush = std::get_if<QBrush>(&fill);
    return brush && brush->gradient() ? brush->gradient()->stops().size() : 1;
}

// The braces matter: they fix the order of reading, x before y, which the arguments of a plain
// call would not.
QPoint readStep(BitReader &in, int width) { return {in.signedBits(width), in.signedBits(width)}; }

// The record behind its first bit.
Edge readEdge(BitReader &in, QPoint pen)
{
    if (std::abs(pen.x()) > farthest || std::abs(pen.y()) > farthest)
        throw Unfit("a shape is too large");
    const bool straight = in.flag();
    const int width = in.bits(4) + 2;
    if (!straight) {
        const QPoint control = pen + readStep(in, width);
        // The control point is relative to the pen, but the end is relative to the control point.
        return {pen, control + readStep(in, width), control};
    }
    if (in.flag())
        return {pen, pen + readStep(in, width), {}};
    const bool vertical = in.flag();
    const int length = in.signedBits(width);
    return {pen, pen + (vertical ? QPoint(0, length) : QPoint(length, 0)), {}};
}

// The edges to which those of a morph shape change, one for each, and how far they have come.
class Goal
{
public:
    // The widths are read from the member, which therefore has to be declared before them. It is a
    // copy, so the caller's reader does not move.
    Goal(BitReader records, double ratio) : in(records), ratio(ratio), fillBits(in.bits(4)), lineBits(in.bits(4)) {}

    Edge onTheWayFrom(const Edge &start)
    {
        // Skips the changes between edges, following only moves of the pen. The end of the records
        // is an error here, since the start still has an edge to match.
        while (!in.flag())
            change(in.bits(5));
        const Edge end = readEdge(in, pen);
        pen = end.to;
        Edge edge{between(start.from, end.from), between(start.to, end.to), {}};
        if (start.control || end.control)
            edge.control = between(start.middle(), end.middle());
        return edge;
    }

private:
    // At a ratio of 0.25, a point going from 0, 0 to 100, 40 stands at 25, 10.
    [[nodiscard]] QPoint between(QPoint start, QPoint end) const { return start + (end - start) * ratio; }

    void change(int changes)
    {
        if (!changes)
            throw Damaged("a morph shape ends too soon");
        if (changes & Move)
            pen = readStep(in, in.bits(5));
        // The style numbers are read only to get past them: 3 bits for each of two fills and 2 for
        // a line make 8.
        in.bits(fillBits * (bool(changes & LeftFill) + bool(changes & RightFill)) + (changes & Line ? lineBits : 0));
    }

    BitReader in;
    double ratio;
    int fillBits, lineBits;
    QPoint pen;
};

// Follows the pen of a shape's records, and sorts its edges into the areas on both sides and the stroke along them.
class Tracer
{
public:
    Tracer(BitReader &in, int version, Qt::FillRule rule, std::optional<Goal> goal = {})
        : in(in), version(version), rule(rule), goal(goal)
    {
    }

    Shape trace(Shape::Layer styles)
    {
        begin(std::move(styles));
        while (true) {
            count(1);
            // A set bit means an edge. Otherwise five bits tell what changes, and five zeros end
            // the shape.
            if (in.flag())
                add(readEdge(in, pen));
            else if (const int changes = in.bits(5))
                change(changes);
            else
                break;
        }
        end();
        return std::move(shape);
    }

private:
    void begin(Shape::Layer styles)
    {
        layer = std::move(styles);
        for (const Area &area : layer.areas)
            count(partsOf(area.fill));
        for (const Stroke &stroke : layer.strokes)
            count(partsOf(stroke.fill));
        borders.assign(layer.areas.size(), {});
        // The widths of style numbers follow the styles: a byte of 0x21 means 2 bits for fills and
        // 1 for lines.
        const int widths = in.u8();
        fillBits = widths >> 4;
        lineBits = widths & 15;
    }

    void change(int changes)
    {
        if (changes & Move)
            pen = readStep(in, in.bits(5));
        const bool startsOver = changes & NewStyles; // some writers do so in the first version too
        // Reset before the numbers are read, so that those in this same record survive. They are
        // read with the old widths but count in the new styles.
        if (startsOver)
            left = right = line = 0;
        if (changes & LeftFill)
            left = in.bits(fillBits);
        if (changes & RightFill)
            right = in.bits(fillBits);
        if (changes & Line)
            line = in.bits(lineBits);
        if (startsOver) {
            end();
            begin(readStyles(in, version));
        }
    }

    void add(Edge edge)
    {
        // The pen follows the start shape, before the morph moves the edge, because the next
        // record is relative to it.
        pen = edge.to;
        if (goal)
            edge = goal->onTheWayFrom(edge);
        shape.length += edge.length();
        // Turned round so that the area lies on the same side of all its edges and they join end
        // to start. Number 0 means no fill, and numbers beyond the list are passed over.
        if (left && left <= borders.size())
            borders[left - 1].push_back(edge.reversed());
        if (right && right <= borders.size())
            borders[right - 1].push_back(edge);
        if (line && line <= layer.strokes.size()) {
            if (edge.length() == 0) // a dot, which Qt would pass over
                edge = {edge.from, edge.to + QPoint(1, 0), {}};
            edge.addTo(layer.strokes[line - 1].path);
        }
    }

    void count(std::size_t parts)
    {
        shape.edges += parts;
        if (shape.edges > mostParts)
            throw Unfit("a shape has too many edges");
    }

    void findSeams()
    {
        QHash<std::pair<QPoint, QPoint>, std::size_t> owners;
        for (std::size_t area = 0; area < borders.size(); ++area) {
            for (const Edge &edge : borders[area]) {
                // Looks for an earlier area with the same edge, first in the opposite direction.
                // If area 0 has A to B and area 1 has B to A, the edge becomes a seam of area 0,
                // which is painted first.
                const std::size_t other = owners.value({edge.to, edge.from}, owners.value({edge.from, edge.to}, area));
                if (other != area)
                    edge.addTo(layer.areas[other].seams);
                owners.insert({edge.from, edge.to}, area);
            }
        }
    }

    void end()
    {
        if (borders.size() > 1)
            findSeams();
        for (std::size_t i = 0; i < borders.size(); ++i) {
            Area &area = layer.areas[i];
            area.path = outline(borders[i]);
            area.path.setFillRule(rule);
            area.isBox =
                borders.size() == 1 && borders[i].size() == 4 && std::ranges::all_of(borders[i], &Edge::isUpright);
            shape.bounds |= area.path.controlPointRect();
        }
        // Only now may areas go: until here borders and layer.areas share their indices.
        std::erase_if(layer.areas, [](const Area &area) { return area.path.isEmpty(); });
        std::erase_if(layer.strokes, [](const Stroke &stroke) { return stroke.path.isEmpty(); });
        for (const Stroke &stroke : layer.strokes) {
            // A square cap reaches about 1.42 half widths at its corners, which 1.5 covers. A pen
            // of 20 with a miter limit of 3 reaches 30.
            const double tip =
                stroke.pen.joinStyle() == Qt::SvgMiterJoin ? std::max(stroke.pen.miterLimit(), 1.5) : 1.5;
            const double reach = std::max(stroke.pen.widthF() * tip / 2, 1.);
            shape.bounds |= stroke.path.controlPointRect().adjusted(-reach, -reach, reach, reach);
        }
        shape.layers.push_back(std::move(layer));
    }

    BitReader &in;
    const int version;
    const Qt::FillRule rule;
    std::optional<Goal> goal;

    Shape shape;
    Shape::Layer layer;
    std::vector<std::vector<Edge>> borders; // of each area of the layer
    int fillBits = 0, lineBits = 0;
    std::size_t left = 0, right = 0, line = 0; // styles, counted from 1
    QPoint pen;
};

}

Shape readShape(BitReader &in, int version)
{
    in.rectangle(); // what the shape says of its bounds is not relied on
    bool winding = false;
    if (version == 4) {
        in.rectangle();
        winding = in.u8() & 4;
    }
    return Tracer(in, version, winding ? Qt::WindingFill : Qt::OddEvenFill).trace(readStyles(in, version));
}

Shape readMorphShape(BitReader &in, int version, double ratio)
{
    in.rectangle();
    in.rectangle();
    if (version == 2) {
        in.rectangle();
        in.rectangle();
        in.u8();
    }
    const std::uint32_t startLength = in.u32();
    const std::string_view records = in.rest();
    // The length counts from behind its own field and leads to the end edges. It is cut to what is
    // there, as substr() would throw beyond that.
    BitReader start(records), end(records.substr(std::min<std::size_t>(startLength, records.size())));
    const int shapeVersion = version + 2; // whose styles it has
    Shape::Layer styles = readStyles(start, shapeVersion, ratio);
    return Tracer(start, shapeVersion, Qt::OddEvenFill, Goal(end, ratio)).trace(std::move(styles));
}

Shape readGlyph(BitReader &in)
{
    Shape glyph = Tracer(in, 1, Qt::OddEvenFill).trace({{Area{QBrush(Qt::black)}}, {}});
    for (Shape::Layer &layer : glyph.layers)
        for (Area &area : layer.areas)
            area.isBox = false; // an "l" never joins an "i"
    return glyph;
}

}
