/*
 * Computes the shapes that uncover a clip or still hide a page during an animation, as triangle
 * strips. Small builders such as rows(), cells() and fan() make figures in the unit square, and
 * two tables tie effect names to functions that combine them for a given progress. Callers turn a
 * name into a number first, then ask clipMask() or pageCover() for that number; these look up the
 * function and stretch its figure onto the real rectangle. Nothing is kept between calls but the
 * dissolve order, which is worked out once.
 */
#include "classroom/ui/slides/SlideEffects.h"

#include <QTransform>

#include <algorithm>
#include <array>
#include <numeric>
#include <random>

// Every figure is drawn in the square from (0, 0) to (1, 1), and then stretched to its place.
namespace slides {
namespace {

using Figure = Strips;

QPolygonF box(double left, double right, double top, double bottom)
{
    // The corners go in zigzag, not around the outline, because a strip makes a triangle of every
    // three points in a row; in outline order the two triangles would not fill the box.
    return QList<QPointF>{{left, top}, {right, top}, {left, bottom}, {right, bottom}};
}

Figure mapped(Figure figure, const QTransform &matrix)
{
    for (QPolygonF &strip : figure)
        strip = matrix.map(strip);
    return figure;
}

Figure placed(Figure figure, const QRectF &place)
{
    // The unit square's x is scaled by the width and moved by x(), and y likewise, so (1, 1) lands
    // on the far corner of the place.
    return mapped(std::move(figure), {place.width(), 0, 0, place.height(), place.x(), place.y()});
}

// Rows become columns.
Figure turned(Figure figure) { return mapped(std::move(figure), {0, 1, 1, 0, 0, 0}); }

Figure operator+(Figure one, const Figure &other)
{
    one.insert(one.end(), other.begin(), other.end());
    return one;
}

// Rounds down: 0.5 gives 8, 0.99 gives 15, and 16 is reached at 1 alone.
int sixteenths(double progress) { return int(16 * progress); }

// One box in each of that many rows; `part` gives it within its row.
Figure rows(int count, const auto &part)
{
    Figure figure;
    // Row 3 of 10 is put at 0.3 with a height of 0.1, so the part is written as if its row were
    // the whole square.
    for (int i = 0; i < count; ++i)
        figure = std::move(figure) + placed({part(i)}, {0, double(i) / count, 1, 1. / count});
    return figure;
}

Figure blinds(double from, double to)
{
    return rows(10, [=](int) { return box(0, 1, from, to); });
}

Figure bars(int count, double height)
{
    // Rows whose number divides by 7 or 10 are half as high again, which makes the pattern uneven;
    // above a height of 2/3 they reach into the next row. With 48 or 128 rows the last one, 47 or
    // 127, is no such row, so nothing passes the lower edge up to a height of 1.
    return rows(count, [=](int i) { return box(0, 1, 0, i % 7 == 0 || i % 10 == 0 ? 1.5 * height : height); });
}

Figure comb(double length)
{
    // Even rows grow from the left edge and odd ones from the right, so the teeth interlock.
    return rows(20, [=](int i) { return i % 2 == 0 ? box(0, length, 0, 1) : box(1 - length, 1, 0, 1); });
}

// That part of each chosen cell of a square grid.
Figure cells(int count, const auto &isChosen, const QPolygonF &part = box(0, 1, 0, 1))
{
    Figure figure;
    for (int row = 0; row < count; ++row) {
        // The part is moved in units of cells and then scaled down: in a grid of 10, row 2 and
        // column 3 cover x from 0.3 to 0.4 and y from 0.2 to 0.3.
        for (int column = 0; column < count; ++column)
            if (isChosen(row, column))
                figure.push_back(QTransform::fromScale(1. / count, 1. / count).map(part.translated(column, row)));
    }
    return figure;
}

bool isEven(int row, int column) { return row % 2 == column % 2; }
bool isOdd(int row, int column) { return !isEven(row, column); }

// Whether a cell of the 32 x 32 grid has had its turn after that many passes. Half of them never have one.
bool isDissolved(int row, int column, int passes)
{
    // A static local, so the shuffle runs at the first call and later calls just read the table.
    static const auto passOfCell = [] {
        constexpr std::array<std::pair<int, int>, 12> fixed{{{0, 122},
                                                             {1, 944},
                                                             {2, 628},
                                                             {3, 368},
                                                             {32, 123},
                                                             {33, 261},
                                                             {34, 293},
                                                             {35, 163},
                                                             {36, 507},
                                                             {37, 107},
                                                             {38, 226},
                                                             {39, 762}}};
        std::array<int, 1024> order, pass;
        std::iota(order.begin(), order.end(), 0);
        // The generator starts from its default seed, so the same build gives the same pattern on
        // every run, and a cell once uncovered stays so from frame to frame.
        std::shuffle(order.begin(), order.end(), std::minstd_rand());
        // Swapping rather than writing keeps every cell in the order exactly once. The fixed cells
        // all differ, so a later swap cannot disturb a place already set.
        for (const auto &[place, cell] : fixed)
            std::swap(order[place], *std::ranges::find(order, cell));
        // Turns the order around, from cell by place to pass by cell; each pass takes 32 places,
        // which makes passes 0 to 31.
        for (int place = 0; place < 1024; ++place)
            pass[order[place]] = place / 32;
        return pass;
    }();
    const int pass = passOfCell[row * 32 + column];
    // The callers count up to 16 passes, so the cells of passes 1 to 16, 512 of 1024, can have a
    // turn. Pass 0 is left out, and no cell is chosen at 0 passes.
    return pass >= 1 && pass <= passes;
}

// A point of the border, in eighths of a side from the middle of the top edge, going left.
QPointF borderPoint(int eighths)
{
    // Adding 28, which is 4 less than a full round of 32, moves the origin from the middle of the
    // top edge to the top left corner. The sides then follow as left, bottom, right and top, 8
    // eighths each: 0 becomes 28 and gives (0.5, 0), 4 becomes 0 and gives (0, 0), 16 becomes 12
    // and gives (0.5, 1). The fans here ask for 0 to 32.
    const int fromTopLeft = (eighths % 32 + 28) % 32;
    const double along = fromTopLeft % 8 / 8.;
    return std::array<QPointF, 4>{{{0, along}, {along, 1}, {1, 1 - along}, {1 - along, 0}}}[fromTopLeft / 8];
}

Figure fan(int start, int step, int sectors)
{
    Figure figure;
    // Each sector is a triangle from the centre to two border points. The corners lie at 4, 12, 20
    // and 28, and the starts and steps in use all land on them, so no sector cuts a corner off.
    for (int i = 0; i < sectors; ++i)
        figure.push_back(
            QList<QPointF>{{0.5, 0.5}, borderPoint(start + i * step), borderPoint(start + (i + 1) * step)});
    return figure;
}

Figure middle(double height) { return {box(0, 1, 0.5 - height / 2, 0.5 + height / 2)}; }
// Each strip takes half the height, so the two meet in the middle at 1.
Figure edges(double height) { return {box(0, 1, 0, height / 2), box(0, 1, 1 - height / 2, 1)}; }
Figure centre(double side) { return {box(0.5 - side / 2, 0.5 + side / 2, 0.5 - side / 2, 0.5 + side / 2)}; }
Figure ring(double width) { return edges(width) + turned(edges(width)); }

// Rows are searched from the top, so one with a direction must stand before the row of the same
// type without. Kinds must not repeat, because clipMask() finds a row by its kind alone.
struct ClipEffect {
    std::string_view type, direction; // no direction: any other
    int kind;
    Figure (*seen)(double p);
};

// clang-format off
constexpr std::array<ClipEffect, 12> clipEffects{{
    {"Blinds", "Vertical", 12, [](double p) { return turned(blinds(0, p)); }},
    {"Blinds", "",         11, [](double p) { return blinds(0, p); }},
    {"Box", "In",          13, ring},
    {"Box", "",            14, centre},
    {"Checkerboard", "",   15, [](double p) { return cells(10, isEven, box(0, 1, 0, p)); }},
    {"Strips", "",         16, [](double p) { return cells(16, [=](int i, int j) { return 16 - i - j < sixteenths(p); }); }},
    {"Split", "Out",       18, middle},
    {"Split", "",          17, edges},
    {"Dissolve", "",       19, [](double p) {
        return cells(32, [=](int i, int j) { return isEven(i, j) && isDissolved(i, j, sixteenths(p)); }); }},
    {"Wedge", "",          20, [](double p) {
        // One sector on each side is there from the start; the cap holds back the seventeenth at
        // progress 1, which would run past the bottom middle.
        const int sectors = std::min(sixteenths(p) + 1, 16);
        // One fan goes left from the top middle and the other right, counting down from 32, which
        // is the same point as 0. They meet at 16, the bottom middle.
        return fan(0, 1, sectors) + fan(32, -1, sectors); }},
    {"Plus", "",           21, [](double p) { return middle(p) + turned(middle(p)); }},
    {"RandomBars", "",     22, [](double p) { return turned(bars(48, p)); }},
}};

// What is left to go, by the progress and by the count of ticks.
struct Left {
    // Both fall from 1 to 0 as pageCover() fills them: q follows the progress smoothly, byTicks
    // drops by 1/16 with each tick.
    double q, byTicks;

    [[nodiscard]] int steps() const { return sixteenths(q); }
};

Figure diagonal(Left left, int down, int right, int start)
{
    // The sum numbers the diagonals, and the signs choose the corner they count from; start makes
    // up for negative signs. With 8 steps left, StripsLeftUp covers the cells whose row and column
    // add up to less than 12.
    return cells(16, [=](int i, int j) { return start + down * i + right * j < left.steps() + 4; });
}

// One half starts at the top middle and the other at the bottom middle, both turning the same way;
// with 16 steps left they close the full round, with 8 each covers a quarter.
Figure wheel(Left l) { return fan(0, 1, l.steps()) + fan(16, 1, l.steps()); }
Figure nothing(Left) { return {}; }

struct PageTransition {
    std::string_view name;
    Figure (*cover)(Left);
};

// In the order of their numbers, from 1.
constexpr std::array<PageTransition, 38> pageTransitions{{
    {"BlindsHorizontal",     [](Left l) { return blinds(0.5 - l.byTicks / 2, 0.5 + l.byTicks / 2); }},
    {"BlindsVertical",       [](Left l) { return turned(blinds(0.5 - l.byTicks / 2, 0.5 + l.byTicks / 2)); }},
    {"BoxIn",                [](Left l) { return centre(l.q); }},
    {"BoxOut",               [](Left l) { return ring(l.q); }},
    {"CheckerboardAcross",   [](Left l) { return cells(10, isOdd, box(1 - l.byTicks, 1, 0, 1)); }},
    {"CheckerboardDown",     [](Left l) { return cells(10, isOdd, box(0, 1, 1 - l.byTicks, 1)); }},
    {"CombHorizontal",       [](Left l) { return comb(l.byTicks); }},
    {"CombVertical",         [](Left l) { return turned(comb(l.byTicks)); }},
    {"CoverDown",            [](Left l) { return Figure{box(0, 1, 1 - l.q, 1)}; }},
    {"CoverLeft",            [](Left l) { return Figure{box(0, l.q, 0, 1)}; }},
    {"CoverLeftDown",        [](Left l) { return Figure{box(0, l.q, 1 - l.q, 1)}; }},
    {"CoverLeftUp",          [](Left l) { return Figure{box(0, l.q, 0, l.q)}; }},
    {"CoverRight",           [](Left l) { return Figure{box(1 - l.q, 1, 0, 1)}; }},
    {"CoverRightDown",       [](Left l) { return Figure{box(1 - l.q, 1, 1 - l.q, 1)}; }},
    {"CoverRightUp",         [](Left l) { return Figure{box(1 - l.q, 1, 0, l.q)}; }},
    {"CoverUp",              [](Left l) { return Figure{box(0, 1, 0, l.q)}; }},
    {"Dissolve",             [](Left l) { return cells(32, [=](int i, int j) { return isDissolved(i, j, l.steps()); }); }},
    {"FadeIn",               nothing},
    {"FadeOut",              nothing},
    {"PlusOut",              nothing},
    {"RandomBarsHorizontal", [](Left l) { return bars(128, l.q); }},
    {"RandomBarsVertical",   [](Left l) { return turned(bars(128, l.q)); }},
    {"SplitHorizontalIn",    [](Left l) { return middle(l.q); }},
    {"SplitHorizontalOut",   [](Left l) { return edges(l.q); }},
    {"SplitVerticalIn",      [](Left l) { return turned(middle(l.q)); }},
    {"SplitVerticalOut",     [](Left l) { return turned(edges(l.q)); }},
    {"StripsLeftDown",       [](Left l) { return diagonal(l, -1, 1, 16); }},
    {"StripsLeftUp",         [](Left l) { return diagonal(l, 1, 1, 0); }},
    {"StripsRightDown",      [](Left l) { return diagonal(l, -1, -1, 32); }},
    {"StripsRightUp",        [](Left l) { return diagonal(l, 1, -1, 16); }},
    {"Wedge",                [](Left l) { return fan(16, -1, l.steps()) + fan(16, 1, l.steps()); }},
    {"Wheel1Spoke",          [](Left l) { return fan(0, 2, l.steps()); }},
    {"Wheel2Spoke",          wheel},
    {"Wheel3Spoke",          wheel},
    {"Wheel4Spoke",          wheel},
    {"Wheel8Spoke",          wheel},
    {"WipeUp",               nothing},
    {"Randmon",              nothing},
}};

// Straight names tell where the clip goes, diagonal ones the corner that it comes from.
constexpr std::array<std::pair<std::string_view, QPoint>, 8> flyStarts{{
    {"Up", {0, 1}}, {"Down", {0, -1}}, {"Left", {1, 0}}, {"Right", {-1, 0}},
    {"DownLeft", {-1, 1}}, {"UpLeft", {-1, -1}}, {"DownRight", {1, 1}}, {"UpRight", {1, -1}},
}};
// clang-format on

}

QPointF flyOffset(std::string_view direction, QSize movie, double progress)
{
    constexpr double twipsForEachPixel = 8;
    // Up on a movie of 100 x 50 at progress 0.5 gives (0, 50) * 8 * 0.5, which is (0, 200). An
    // unknown direction gives no offset, so the clip stays in its place.
    for (const auto &[name, start] : flyStarts)
        if (name == direction)
            return QPointF(start.x() * movie.width(), start.y() * movie.height()) * twipsForEachPixel * (1 - progress);
    return {};
}

int clipEffectKind(std::string_view type, std::string_view direction)
{
    // Box with direction In finds kind 13; with any other direction it passes that row by and gets
    // 14.
    const auto found = std::ranges::find_if(clipEffects, [&](const ClipEffect &effect) {
        return effect.type == type && (effect.direction.empty() || effect.direction == direction);
    });
    return found == clipEffects.end() ? fadeIn : found->kind;
}

Strips clipMask(int kind, const QRectF &bounds, double progress)
{
    // fadeIn has no row here, so it comes back without strips, as does an unknown kind. For the
    // others the added box has no area and merely keeps the mask from being empty.
    const auto found = std::ranges::find(clipEffects, kind, &ClipEffect::kind);
    // No strips at all would show the whole clip.
    return found == clipEffects.end() ? Strips() : placed(found->seen(progress) + Figure{box(0, 0, 0, 0)}, bounds);
}

int pageTransitionKind(std::string_view name)
{
    const auto found = std::ranges::find(pageTransitions, name, &PageTransition::name);
    // The number is the place in the table plus one, so BlindsHorizontal is 1 and Dissolve 17. A
    // row put in between would shift every number after it.
    return found == pageTransitions.end() ? 0 : int(found - pageTransitions.begin()) + 1;
}

Strips pageCover(int kind, const QRectF &frame, double progress, int tick)
{
    if (kind < 1 || kind > int(pageTransitions.size()))
        return {};
    // The first value is q, the second byTicks: progress 0.25 at tick 4 gives 0.75 for both. From
    // tick 16 on the second stays at 0 instead of turning negative.
    return placed(pageTransitions[kind - 1].cover({1 - progress, std::max(0, 16 - tick) / 16.}), frame);
}

}
