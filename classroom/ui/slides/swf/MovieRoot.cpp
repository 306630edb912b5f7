/*
 * Holds a movie's stage as it now stands and keeps the last painted frame. Changes to named clips
 * only gather a dirty area in twips; display() turns it into pixels and repaints that part, or
 * everything when the size or projection is new. Once a painting has failed, only the background
 * is shown.
 */
#include "classroom/ui/slides/swf/MovieRoot.h"

#include "classroom/ui/slides/swf/BitReader.h"

namespace swf {

MovieRoot::MovieRoot(std::unique_ptr<MovieDefinition> definition)
    : movie(std::move(definition)), stage(movie->stage), background(movie->background)
{
    for (const auto &[depth, instance] : stage)
        if (!instance.name.empty())
            depths.try_emplace(instance.name, depth);
}

QTransform MovieRoot::projection(QSize size, bool letterbox) const
{
    const QRectF own = info().frame;
    const QSizeF shown = own.size().scaled(size, letterbox ? Qt::KeepAspectRatio : Qt::IgnoreAspectRatio);
    // Read from the last call to the first: the movie's centre goes to the origin, is scaled, and
    // then moves to the middle of the frame.
    return QTransform::fromTranslate(size.width() / 2., size.height() / 2.)
        .scale(shown.width() / own.width(), shown.height() / own.height())
        .translate(-own.center().x(), -own.center().y());
}

const QImage &MovieRoot::display(QSize size, bool letterbox)
{
    if (const QTransform wanted = projection(size, letterbox); frame.size() != size || toPixels != wanted) {
        frame = QImage(size, QImage::Format_RGB32);
        toPixels = wanted;
        kept = {};
        repaint(frame.rect());
    } else if (!changed.isEmpty()) {
        // Two pixels more on each side take in smoothed edges.
        repaint((toPixels.mapRect(changed).adjusted(-2, -2, 2, 2) & QRectF(frame.rect())).toAlignedRect());
    }
    changed = {};
    return frame;
}

void MovieRoot::repaint(const QRect &part)
{
    if (part.isEmpty())
        return;
    QPainter(&frame).fillRect(part, background);
    try {
        if (why.empty())
            MoviePainter(*movie, kept, frame, part).paint(stage, {toPixels, {}});
    } catch (const Unfit &unfit) {
        why = unfit.what();
        frame.fill(background);
    }
}

void MovieRoot::setBackgroundColour(QRgb colour)
{
    background = colour;
    // An empty frame no longer has the wanted size, so the next display() paints everything.
    frame = {};
}

std::optional<QRectF> MovieRoot::bounds(std::string_view clip) const
{
    const auto found = depths.find(clip);
    return found == depths.end() ? std::nullopt : std::optional(movie->bounds(stage.at(found->second)));
}

template <class Value>
void MovieRoot::change(std::string_view clip, Value Instance::*field, Value value)
{
    const auto found = depths.find(clip);
    if (found == depths.end())
        return;
    Instance &instance = stage.at(found->second);
    if (instance.*field == value)
        return;
    const auto place = [&] {
        return movie->bounds(instance).translated(instance.effect ? instance.effect->offset : QPointF());
    };
    // Taken before and after the change, so that the old place is cleared and the new one painted.
    changed |= place();
    instance.*field = std::move(value);
    changed |= place();
}

void MovieRoot::setVisible(std::string_view clip, bool visible) { change(clip, &Instance::visible, visible); }

void MovieRoot::setEffect(std::string_view clip, std::optional<Effect> effect)
{
    change(clip, &Instance::effect, std::move(effect));
}

}
