/*
 * Paints a movie's display list into an image by descending from sprites through their instances
 * to shapes, whose areas and strokes QPainter draws. Drawing goes to the current canvas, which is
 * the frame itself until a mask, a group or an effect needs a transparent picture of its own;
 * layer() then swaps the canvas for the length of one painting. Rectangles stay in pixels of the
 * frame on every canvas, and fromFrame moves them to the image at hand. Costly steps draw on one
 * budget through spend(), which ends the painting by throwing Unfit.
 */
#include "classroom/ui/slides/swf/MoviePainter.h"

#include "classroom/ui/slides/swf/BitReader.h"
#include "classroom/ui/slides/swf/Brushes.h"
#include "classroom/ui/slides/swf/Filters.h"

#include <cmath>

namespace swf {
namespace {

constexpr int deepestLayers = 16;
// For a frame of 1000 by 800 pixels the budget is 5e7 + 100 * 800,000, that is 1.3e8 pixels.
constexpr double framesOfWork = 100, leastWork = 5e7;
constexpr double workOfAnEdgePixel = 40;
constexpr double farthestPixel = 1e7;
constexpr double longOutline = 10'000; // in pixels

double areaOf(QSize size) { return double(size.width()) * size.height(); }

// The longer of the two mapped unit vectors: a stretch of 3 by 1 gives 3, and a mere rotation
// gives 1.
double scaleOf(const QTransform &m) { return std::max(std::hypot(m.m11(), m.m12()), std::hypot(m.m21(), m.m22())); }

// Qt multiplies row vectors, so the matrix on the left acts first: a point passes through the
// inner placement and then the outer one.
Placement within(const Placement &inner, const Placement &outer)
{
    return {inner.matrix * outer.matrix, inner.colours.then(outer.colours)};
}

QRect pixelsOf(const QRectF &bounds, const QTransform &matrix)
{
    // Rounds outwards and adds a pixel for smoothed edges: a span from 10.2 to 20.7 becomes 9 to
    // 22. Bounds without width or height give an empty rectangle.
    const QRectF pixels = matrix.mapRect(bounds);
    // The test below is negated so that a NaN also ends as an empty rectangle, before anything is
    // converted to int.
    const double reach = std::abs(pixels.x()) + std::abs(pixels.y()) + pixels.width() + pixels.height();
    return pixels.isEmpty() || !(reach < farthestPixel) ? QRect() : pixels.toAlignedRect() + (QMargins() + 1);
}

Shape rectangleOf(int character, QSize size)
{
    Area area{BitmapFill{character, QTransform::fromScale(twipsPerPixel, twipsPerPixel)}};
    area.path.addRect(QRectF({}, size * twipsPerPixel));
    area.isBox = true;
    return {.layers = {{{area}, {}}}, .bounds = area.path.controlPointRect()};
}

}

MoviePainter::Canvas::Canvas(QImage &image, QPoint origin, const QRect &part, bool isMask)
    : painter(&image), fromFrame(QTransform::fromTranslate(-origin.x(), -origin.y())), part(part), isMask(isMask)
{
    // Set while the painter has no transform yet, so the clip stays put in pixels of the image
    // through every later setTransform().
    painter.setClipRect(part.translated(-origin));
}

// The budget follows the size of the whole image, not of the part, and lasts for the life of the
// painter.
MoviePainter::MoviePainter(const MovieDefinition &movie, Kept &kept, QImage &image, const QRect &part)
    : movie(movie), kept(kept), frame(image, {}, part, false), budget(leastWork + framesOfWork * areaOf(image.size()))
{
}

void MoviePainter::paint(const Sprite &sprite, const Placement &placement)
{
    // Kept for strokes that do not grow with their clip: paintStroke() needs the scale of the
    // movie alone.
    movieScale = scaleOf(placement.matrix);
    paint(sprite.begin(), sprite.end(), placement);
}

void MoviePainter::paint(Sprite::const_iterator first, Sprite::const_iterator last, const Placement &outer)
{
    // Instances come in order of depth. A mask at depth 3 with a clipDepth of 10 takes the
    // followers at 5 and 9 into its layer, and the one at 12 is painted plainly again.
    while (first != last) {
        const Instance &instance = (first++)->second;
        const auto *clip = movie.find<Sprite>(instance.character);
        // Within a mask, masks are shapes like any other. A clip that only a script would fill masks nothing.
        if (!instance.clipDepth || canvas->isMask || (clip && clip->empty())) {
            paint(instance, outer);
            continue;
        }
        auto end = first; // a mask within it may reach farther, and takes it along
        // With a mask at 2 reaching to 10 and another at 8 reaching to 15, the run goes on to 15,
        // so that the inner mask is not cut off from what it masks.
        for (int depth = instance.clipDepth; end != last && end->first <= depth; ++end)
            depth = std::max(depth, end->second.clipDepth);
        QRect content; // many a mask is as large as the page, for one line of text
        // An effect can move its clip anywhere, so such an instance counts as filling the whole
        // canvas. If nothing masked is in view, the part stays empty and no layer is made.
        for (auto masked = first; masked != end; ++masked)
            content |= masked->second.effect ? canvas->part : visiblePart(movie.bounds(masked->second), outer.matrix);
        // The mask goes straight to paintCharacter(), so its own visibility, filters and effect
        // play no role. The content goes through paint() again, which handles the masks within it.
        paintMasked(
            visiblePart(movie.bounds(instance), outer.matrix) & content,
            [&] { paintCharacter(instance.character, within(instance.placement, outer)); },
            [&] { paint(first, end, outer); });
        first = end;
    }
}

void MoviePainter::paint(const Instance &instance, const Placement &outer)
{
    if (!instance.visible)
        return;
    // This comes before the test for visibility in the frame, because an effect may bring in a
    // clip that lies outside it.
    if (instance.effect)
        return paintUnderEffect(instance, outer);
    if (visiblePart(movie.bounds(instance), outer.matrix).isEmpty())
        return;
    if (instance.isGroup() && !canvas->isMask)
        paintGroup(instance, outer);
    else
        paintCharacter(instance.character, within(instance.placement, outer));
}

// The pixels that it needs, with those that a flight or a filter may bring in from beyond the frame.
QRect MoviePainter::home(const Instance &instance, const QTransform &matrix) const
{
    // The window is the whole image even when only a part is repainted, so the kept picture of a
    // clip serves later repaints of other parts. A frame of 800 by 600 gives a home of at most
    // -400 to 1200 across and -300 to 900 down.
    const QRect page = frame.painter.window();
    const QMargins beyond(page.width() / 2, page.height() / 2, page.width() / 2, page.height() / 2);
    return pixelsOf(movie.bounds(instance), matrix) & (page + beyond);
}

QImage MoviePainter::picture(const Instance &instance, const Placement &outer, const QRect &part)
{
    Placement own = instance.placement;
    // The group's opacity is taken out of its colours and applied to the finished picture.
    // Otherwise each shape would fade alone, and those beneath would show through.
    const double opacity = instance.isGroup() ? std::exchange(own.colours.multiply[3], 1.f) : 1;
    QImage plain = layer(part, false, [&] { paintCharacter(instance.character, within(own, outer)); });
    // Charged before the filter runs: 100 by 100 pixels with 3 passes cost 10,000 * 8 * 4 =
    // 320,000.
    for (const Filter &filter : instance.filters)
        spend(areaOf(part.size()) * 8 * (1 + filter.passes));
    QImage picture = filtered(std::move(plain), instance.filters, scaleOf(outer.matrix) * twipsPerPixel);
    if (opacity < 1) { // all of a group fades together
        QPainter painter(&picture);
        // Multiplies what is there by the alpha of the fill: at an opacity of 0.5, an alpha of 200
        // becomes 100.
        painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        painter.fillRect(picture.rect(), QColor::fromRgbF(0, 0, 0, std::max(opacity, 0.)));
    }
    return picture;
}

void MoviePainter::paintGroup(const Instance &instance, const Placement &outer)
{
    // Filters need pixels from beyond the visible part, or their result would change at its
    // border; without filters the visible part is enough.
    const QRect part =
        instance.filters.empty() ? visiblePart(movie.bounds(instance), outer.matrix) : home(instance, outer.matrix);
    const QImage whole = picture(instance, outer, part);
    canvas->painter.setTransform(canvas->fromFrame);
    blend(canvas->painter, part.topLeft(), whole, instance.blending);
}

// The clip is painted once, and each tick only moves that picture.
void MoviePainter::paintUnderEffect(const Instance &instance, const Placement &outer)
{
    const QRect home = this->home(instance, outer.matrix);
    if (home.isEmpty())
        return;
    // Clips are told apart by address, and only one picture is kept: two clips under effects
    // replace each other's. The address is noted last, so a painting that throws leaves no false
    // match.
    if (kept.clip != &instance) {
        kept.clipPicture = picture(instance, outer, home);
        kept.clip = &instance;
    }
    const Effect &effect = *instance.effect;
    // The difference of two mapped points drops the translation: with a scale of 0.05 and a shift
    // of 100, an offset of 200 gives 110 - 100 = 10 pixels.
    const QPointF shift = outer.matrix.map(effect.offset) - outer.matrix.map(QPointF());
    canvas->painter.setTransform(canvas->fromFrame);
    // Strips replace the flight and the fade: offset and opacity are not used here.
    if (!effect.strips.empty())
        return paintThroughStrips(effect.strips, outer.matrix, home);
    canvas->painter.setOpacity(effect.opacity);
    canvas->painter.drawImage(home.topLeft() + shift.toPoint(), kept.clipPicture);
    canvas->painter.setOpacity(1);
}

// In bands, through a small picture of what is seen: the memory of one as large as the clip would take longer to come
// than all the painting.
void MoviePainter::paintThroughStrips(const std::vector<QPolygonF> &strips, const QTransform &matrix, const QRect &home)
{
    constexpr int height = 64;
    QImage band(home.width(), height, QImage::Format_ARGB32_Premultiplied);
    for (int top = 0; top < home.height(); top += height) {
        const QPoint corner = home.topLeft() + QPoint(0, top);
        band.fill(Qt::transparent);
        QPainter painter(&band);
        // First to pixels of the frame, then to those of the band, whose upper left pixel is the
        // corner.
        painter.setTransform(matrix * QTransform::fromTranslate(-corner.x(), -corner.y()));
        fillStrips(painter, strips, Qt::black);
        painter.resetTransform();
        // The black of the strips serves only as coverage: SourceIn puts the clip's own pixels in
        // its place, weighted by the strips' alpha.
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.drawImage(0, -top, kept.clipPicture);
        canvas->painter.drawImage(corner, band);
    }
}

// Finds out the kind of the character and paints it; sprites lead back to paint(). A number that
// is unknown, or belongs to another kind such as a font, paints nothing.
void MoviePainter::paintCharacter(int character, const Placement &placement)
{
    if (const auto *sprite = movie.find<Sprite>(character)) {
        paint(sprite->begin(), sprite->end(), placement);
    } else if (const auto *shape = movie.find<Shape>(character)) {
        paintShape(*shape, placement);
    } else if (const auto *image = movie.find<QImage>(character)) {
        paintShape(rectangleOf(character, image->size()), placement);
    } else if (const auto *text = movie.find<Text>(character)) {
        for (const auto &[shape, matrix, c] : text->glyphs) {
            // Glyphs are black shapes, so their colour is multiplied away and that of the text
            // added: 255, 128, 0 comes wholly from the second row, and only alpha is multiplied.
            const ColourTransform ink{{0, 0, 0, qAlpha(c) / 255.f},
                                      {1.f * qRed(c), 1.f * qGreen(c), 1.f * qBlue(c), 0}};
            paintShape(*shape, within({matrix, ink}, placement));
        }
    }
}

void MoviePainter::paintShape(const Shape &shape, const Placement &placement)
{
    const QRect part = visiblePart(shape.bounds, placement.matrix);
    if (part.isEmpty())
        return;
    // However far an outline runs beyond the view, an edge counts for no more than the width and
    // height of the part: 10 edges in 100 by 50 pixels make at most 1500.
    const double longestEdges = double(shape.edges) * (part.width() + part.height());
    const double length = std::min(shape.length * scaleOf(placement.matrix), longestEdges);
    const bool isLong = length > longOutline;
    spend(workOfAnEdgePixel * length);
    // paintArea() and paintStroke() rely on this transform, and whoever changes it on the way must
    // put it back.
    canvas->painter.setTransform(placement.matrix * canvas->fromFrame);
    for (const Shape::Layer &layer : shape.layers) {
        for (const Area &area : layer.areas)
            paintArea(area, placement, isLong);
        for (const Stroke &stroke : layer.strokes)
            paintStroke(stroke, placement, isLong);
    }
}

void MoviePainter::paintArea(const Area &area, const Placement &placement, bool isLong)
{
    const QRect part = visiblePart(area.path.controlPointRect(), placement.matrix);
    if (part.isEmpty())
        return;
    const QBrush fill = brush(area.fill, placement, part);
    QPainter &painter = canvas->painter;
    painter.setRenderHint(QPainter::Antialiasing);
    // Without rotation or shear a box stays a box, so it can be painted directly in pixels of the
    // frame.
    if (area.isBox && placement.matrix.type() <= QTransform::TxScale)
        paintBox(placement.matrix.mapRect(area.path.controlPointRect()) & part, fill, placement.matrix);
    else if (isLong)
        fillInTiles(painter, area.path, fill, canvas->fromFrame.mapRect(part));
    else
        painter.fillPath(area.path, fill);
    // Two smoothed edges do not add up to a whole pixel, so the earlier area reaches a little under the later one.
    if (!area.seams.isEmpty() && fill.isOpaque()) {
        // The underlap is drawn without smoothing, 1.4 pixels wide: at a scale of 0.05 that is 28
        // units of the shape. Only opaque fills get it, since others would look darker where they
        // lie twice.
        painter.setRenderHint(QPainter::Antialiasing, false);
        const double width = std::min(1.4 / scaleOf(placement.matrix), widestPen);
        painter.strokePath(area.seams, QPen(fill, width, Qt::SolidLine, Qt::FlatCap, Qt::BevelJoin));
    }
}

void MoviePainter::paintBox(const QRectF &box, QBrush fill, const QTransform &matrix)
{
    QPainterPath path;
    path.addRect(boxEdges.joined(box));
    // The box is in pixels already, but gradients and bitmaps are still laid out in units of the
    // shape, so the brush takes over the matrix.
    fill.setTransform(fill.transform() * matrix);
    canvas->painter.setTransform(canvas->fromFrame);
    canvas->painter.fillPath(path, fill);
    canvas->painter.setTransform(matrix * canvas->fromFrame);
}

void MoviePainter::paintStroke(const Stroke &stroke, const Placement &placement, bool isLong)
{
    if (canvas->isMask)
        return;
    // A stroke that keeps its width follows the movie's scale only: a pen of 20 at a movie scale
    // of 0.05 and a full scale of 0.1 becomes 10 units, which is 1 pixel. No stroke gets thinner
    // than a pixel.
    const double scale = scaleOf(placement.matrix),
                 own = stroke.pen.widthF() * (stroke.keepsWidth ? movieScale / scale : 1),
                 width = std::min(std::max(own, 1 / scale), widestPen);
    // The margin also gives a level or upright line an area; without it the part would be empty.
    const QRect part = visiblePart(stroke.path.controlPointRect() + (QMarginsF() + width), placement.matrix);
    if (part.isEmpty())
        return;
    spend(stroke.path.elementCount() * std::min(width * scale, 1e4) * workOfAnEdgePixel);
    QPen pen = stroke.pen;
    pen.setBrush(brush(stroke.fill, placement, part));
    pen.setWidthF(width);
    canvas->painter.setRenderHint(QPainter::Antialiasing);
    if (isLong)
        fillInTiles(canvas->painter, QPainterPathStroker(pen).createStroke(stroke.path), pen.brush(),
                    canvas->fromFrame.mapRect(part));
    else
        canvas->painter.strokePath(stroke.path, pen);
}

void MoviePainter::paintMasked(const QRect &part, const Painting &mask, const Painting &content)
{
    if (part.isEmpty())
        return;
    // Both layers cover the same part, so their pixels match one to one, and the content keeps
    // only as much alpha as the mask has there.
    QImage masked = layer(part, false, content);
    {
        QPainter painter(&masked);
        painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        painter.drawImage(0, 0, layer(part, true, mask));
    }
    canvas->painter.setTransform(canvas->fromFrame);
    canvas->painter.drawImage(part.topLeft(), masked);
}

QImage MoviePainter::layer(const QRect &part, bool isMask, const Painting &painting)
{
    spend(areaOf(part.size()));
    // Counts the layers that are open at once, not all that were ever made. After a throw neither
    // this count nor the canvas is put back, so the painter is not to be used again.
    if (++layers > deepestLayers)
        throw Unfit("its masks lie too deep");
    QImage image(part.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    {
        Canvas own(image, part.topLeft(), part, isMask);
        Canvas *outer = std::exchange(canvas, &own);
        painting();
        canvas = outer;
    }
    --layers;
    return image;
}

QBrush MoviePainter::brush(const Fill &fill, const Placement &placement, const QRect &pixels)
{
    spend(areaOf(pixels.size()) / 8); // a plain colour is that much cheaper than the others
    // A mask counts by its outline alone, so its gradients, bitmaps and tints are passed over.
    if (canvas->isMask)
        return Qt::black;
    if (const auto *plain = std::get_if<QBrush>(&fill)) {
        spend(plain->gradient() ? areaOf(pixels.size()) : 0);
        return tinted(*plain, placement.colours);
    }
    BitmapFill bitmap = std::get<BitmapFill>(fill);
    const auto *image = movie.find<QImage>(bitmap.character);
    if (!image || image->isNull())
        return {};
    canvas->painter.setRenderHint(QPainter::SmoothPixmapTransform, bitmap.smooth);
    const QImage &shown = bitmapAtSize(bitmap.character, *image, sizeToShow(image->size(), bitmap, placement));
    // Makes up for the smaller picture: if 400 pixels are shown as 100, each must cover 4 of the
    // old ones.
    bitmap.matrix.scale(double(image->width()) / shown.width(), double(image->height()) / shown.height());
    const QBrush result = bitmapBrush(shown, bitmap, placement, pixels);
    spend(areaOf(pixels.size()) + areaOf(result.textureImage().size()));
    return result;
}

const QImage &MoviePainter::bitmapAtSize(int character, const QImage &image, QSize size)
{
    if (size == image.size())
        return image;
    // One size is kept for each bitmap. The reference holds its picture until another size of the
    // same bitmap is asked for.
    QImage &shrunk = kept.shrunkBitmaps[character];
    if (shrunk.size() != size) {
        spend(areaOf(image.size()));
        shrunk = image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    return shrunk;
}

QRect MoviePainter::visiblePart(const QRectF &bounds, const QTransform &matrix) const
{
    return pixelsOf(bounds, matrix) & canvas->part;
}

void MoviePainter::spend(double pixels)
{
    budget -= pixels;
    // Negated so that a cost of NaN also stops the painting.
    if (!(budget > 0))
        throw Unfit("it takes too long to paint");
}

}
