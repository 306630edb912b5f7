#pragma once

#include "classroom/ui/slides/swf/MovieDefinition.h"

#include <optional>

namespace swf {

// A movie on show. Its named clips can be hidden, moved and masked; a name that no clip has changes nothing. The frame
// is kept, and only what has changed is painted again.
class MovieRoot
{
public:
    explicit MovieRoot(std::unique_ptr<MovieDefinition> definition);

    [[nodiscard]] const MovieInfo &info() const { return movie->info; }

    // The frame at that size: stretched, or with `letterbox` centred in its own proportions. It shows only the
    // background once the movie has proved too much to paint, and failure() tells why.
    [[nodiscard]] const QImage &display(QSize size, bool letterbox = false);
    [[nodiscard]] const std::string &failure() const { return why; }

    // From the movie's twips to the pixels of a frame.
    [[nodiscard]] QTransform projection(QSize size, bool letterbox) const;

    void setBackgroundColour(QRgb colour);

    [[nodiscard]] std::optional<QRectF> bounds(std::string_view clip) const;
    [[nodiscard]] Placement initialPlacement(std::string_view clip) const;
    void setPlacement(std::string_view clip, const Placement &placement);
    void setVisible(std::string_view clip, bool visible);
    // The clip is seen only within these triangle strips; with none, whole.
    void setMaskStrips(std::string_view clip, std::vector<QPolygonF> strips);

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
    QRectF changed; // in twips
    std::string why;
};

}
