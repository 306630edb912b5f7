#pragma once

#include <QBrush>
#include <QImage>
#include <QPainterPath>
#include <QPen>
#include <QTransform>

#include <array>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

/// What a movie is made of, once it is read. Lengths are twips, twenty to a pixel.
namespace swf {

constexpr int twipsPerPixel = 20;
constexpr double widestPen = 32767; // Qt has no wider one

/// Red, green, blue and alpha are each multiplied, then something is added, on a scale of 255.
struct ColourTransform {
    std::array<float, 4> multiply = {1, 1, 1, 1};
    std::array<float, 4> add = {};

    [[nodiscard]] QRgb map(QRgb colour) const;
    /// This one, and after it the one of the clip around.
    [[nodiscard]] ColourTransform then(const ColourTransform &outer) const;
    bool operator==(const ColourTransform &) const = default;
};

struct BitmapFill {
    int character = 0;
    QTransform matrix;
    bool repeats = false;
    bool smooth = true;
};

/// A colour or a gradient is a brush. A bitmap is looked up when it is painted.
using Fill = std::variant<QBrush, BitmapFill>;

struct Area {
    Fill fill;
    QPainterPath path = {};
    QPainterPath seams = {}; // where it meets an area that is painted after it
    bool isBox = false;      // and it is alone in its shape
};

struct Stroke {
    Fill fill;
    QPen pen;
    bool keepsWidth = false; // however its shape is stretched
    QPainterPath path = {};
};

struct Shape {
    /// A shape may start over with new styles; these lie above all earlier ones.
    struct Layer {
        std::vector<Area> areas;
        std::vector<Stroke> strokes;
    };

    std::vector<Layer> layers;
    QRectF bounds;
    std::size_t edges = 0; // with its styles and the moves of its pen
    double length = 0;     // of all edges
};

struct Font {
    std::vector<Shape> glyphs;
    double em = 1024;
    std::size_t edges = 0;

    /// For texts that are laid out here.
    QString name = {};
    bool bold = false;
    std::map<char16_t, std::size_t> glyphOf = {};
    std::vector<int> advances = {};
    int ascent = 0, descent = 0;
};

struct Text {
    struct Glyph {
        const Shape *shape; // its font's, or one of the text's own
        QTransform matrix;
        QRgb colour;
    };

    std::vector<Glyph> glyphs;
    std::deque<Shape> ownShapes = {};
};

struct Placement {
    QTransform matrix;
    ColourTransform colours;
};

/// How a clip is shown while it comes into view.
struct Effect {
    QPointF offset = {};
    double opacity = 1;
    std::vector<QPolygonF> strips = {}; // not empty: it is seen only through these triangle strips

    bool operator==(const Effect &) const = default;
};

/// What is done to the pixels of an instance before they are shown. Lengths are pixels of the movie.
struct Filter {
    enum Kind { Shadow, Blur, Glow, Colours = 6 };

    Kind kind = Blur;
    QSizeF blur = {};
    int passes = 1;
    QPointF offset = {};
    QRgb colour = 0;
    double strength = 1;
    bool inner = false, knockout = false, hidesObject = false;
    std::array<float, 20> matrix = {}; // of Colours
};

/// A character in its place on a timeline.
struct Instance {
    int character = 0;
    Placement placement;
    std::string name;
    int ratio = 0;     // of a morph shape, up to 65535
    int clipDepth = 0; // not 0: it is not shown, but masks what lies above it up to that depth
    bool visible = true;
    int blending = 0; // see blend()
    std::vector<Filter> filters;
    std::optional<Effect> effect;

    /// It is painted by itself first, and then laid on the page in one piece.
    [[nodiscard]] bool isGroup() const { return blending > 1 || !filters.empty(); }
};

/// The first frame of a timeline, by depth. No later one is ever shown.
using Sprite = std::map<int, Instance>;

using Character = std::variant<Shape, QImage, Font, Text, Sprite>;

}
