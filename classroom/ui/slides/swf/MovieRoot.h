#pragma once

#include "classroom/ui/slides/swf/MoviePainter.h"

namespace swf {

/// A movie on show. Its named clips can be hidden or put under an effect; a name that no clip has changes nothing. The
/// frame is kept, and only what has changed is painted again.
class MovieRoot
{
public:
    explicit MovieRoot(std::unique_ptr<MovieDefinition> definition);

    [[nodiscard]] const MovieInfo &info() const { return movie->info; }

    /// The frame at that size: stretched, or with `letterbox` centred in its own proportions. It shows only the
    /// background once the movie has proved too much to paint, and failure() tells why.
    [[nodiscard]] const QImage &display(QSize size, bool letterbox = false);
    [[nodiscard]] const std::string &failure() const { return why; }

    /// From the movie's twips to the pixels of a frame.
    [[nodiscard]] QTransform projection(QSize size, bool letterbox) const;

    void setBackgroundColour(QRgb colour);

    [[nodiscard]] std::optional<QRectF> bounds(std::string_view clip) const;
    void setVisible(std::string_view clip, bool visible);
    void setEffect(std::string_view clip, std::optional<Effect> effect);

private:
    template <class Value>
    void change(std::string_view clip, Value Instance::*field, Value value);
    void repaint(const QRect &part);

    const std::unique_ptr<const MovieDefinition> movie;
    Sprite stage;
    std::map<std::string, int, std::less<>> depths; // of the named clips
    QRgb background;

    QImage frame;
    QTransform toPixels;
    MoviePainter::Kept kept; // for that projection
    QRectF changed;          // in twips
    std::string why;
};

}
