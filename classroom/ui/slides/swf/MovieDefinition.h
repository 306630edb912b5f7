#pragma once

#include "classroom/ui/slides/swf/Characters.h"

#include <memory>
#include <string_view>

namespace swf {

/// What the first bytes of a movie tell.
struct MovieInfo {
    int version = 0; // 0: not a movie
    QRectF frame;

    [[nodiscard]] static MovieInfo of(std::string_view bytes);

    /// In pixels.
    [[nodiscard]] int width() const;
    [[nodiscard]] int height() const;
};

/// The first frame of a movie and the characters that it shows. Scripts, sounds and later frames are passed over.
struct MovieDefinition {
    /// The movie, or why there is none.
    using Result = std::variant<std::unique_ptr<MovieDefinition>, std::string>;

    [[nodiscard]] static Result read(std::string_view bytes);
    /// A movie that shows nothing but this picture, all over its frame.
    [[nodiscard]] static Result ofImage(std::string_view jpeg);
    [[nodiscard]] static MovieInfo imageInfo() { return {9, {0, 0, 256, 192}}; }

    /// The bitmaps and fonts of a movie; negative when it cannot be read.
    [[nodiscard]] static int textureCount(std::string_view bytes);

    template <class Kind>
    [[nodiscard]] const Kind *find(int character) const
    {
        const auto found = characters.find(character);
        return found == characters.end() ? nullptr : std::get_if<Kind>(&found->second);
    }

    /// Where the instance lies on its timeline.
    [[nodiscard]] QRectF bounds(const Instance &instance) const;

    MovieInfo info;
    QRgb background = qRgb(255, 255, 255);
    Sprite stage;
    std::map<int, Character> characters;
    std::map<std::pair<QString, bool>, int> fonts; // by their names, and whether they are bold
    std::map<int, QRectF> characterBounds;         // of all that the stage reaches
};

}
