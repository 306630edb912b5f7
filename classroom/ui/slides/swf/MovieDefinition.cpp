/*
 * Turns the bytes of a movie, or of a single picture, into a MovieDefinition that stands for its
 * first frame, or into a message that says why not. Reader goes through the tags and stores
 * characters by number, then gives morph shapes the forms their instances ask for, and last walks
 * what is shown to find its bounds. Definitions must precede whatever looks them up while being
 * read, such as fonts before texts. Limits on size, parts and nesting end the reading with Unfit,
 * which made() turns into the message.
 */
#include "classroom/ui/slides/swf/MovieDefinition.h"

#include "classroom/ui/slides/swf/Bitmaps.h"
#include "classroom/ui/slides/swf/EditTexts.h"
#include "classroom/ui/slides/swf/Filters.h"
#include "classroom/ui/slides/swf/Shapes.h"
#include "classroom/ui/slides/swf/Texts.h"
#include "classroom/ui/slides/swf/Timeline.h"

#include <cmath>

namespace swf {
namespace {

// A rectangle takes 5 bits and four numbers of up to 31 bits: 129 bits, so 17 bytes.
constexpr std::size_t headLength = 8, longestFrame = 17, longestMovie = 64 << 20;
constexpr std::size_t mostParts = 1'000'000; // edges, styles, letters and instances, both as read and as shown
constexpr int deepestNesting = 32;

// Whatever skips the head or looks at bytes[3] relies on the length tested here.
bool isMovie(std::string_view bytes)
{
    return bytes.size() >= headLength && (bytes.starts_with("FWS") || bytes.starts_with("CWS"));
}

std::string unpacked(std::string_view movie, std::size_t most)
{
    const std::string_view body = movie.substr(headLength);
    return movie[0] == 'C' ? inflate(body, most) : std::string(body.substr(0, most));
}

// Hands over the tags behind the header, up to the end of the first frame.
void forEachTagOf(std::string_view movie, const TagHandler &handle)
{
    if (!isMovie(movie))
        throw Unfit("it is not a movie");
    // One byte more than allowed, so that a movie that is too large differs from one that just
    // fits.
    const std::string body = unpacked(movie, longestMovie + 1);
    if (body.size() > longestMovie)
        throw Unfit("the movie is too large");
    BitReader in(body);
    in.rectangle();
    in.u32(); // the rate, and a count of frames that is often 0
    forEachTag(in, handle);
}

class Reader
{
public:
    explicit Reader(MovieDefinition &movie) : movie(movie) {}

    void read(std::string_view bytes)
    {
        movie.info = MovieInfo::of(bytes);
        forEachTagOf(bytes, [this](Tag tag, BitReader &in) { attempt([&] { take(tag, in); }); });
        if (movie.info.frame.isEmpty())
            throw Unfit("the movie has no size");
        // Waits for all tags, as the ratios come from the instances. characters grows while the
        // loop below runs over it, so it must be a container whose iterators outlast an insertion.
        shapeMorphs(movie.stage);
        for (auto &[number, character] : movie.characters)
            if (auto *sprite = std::get_if<Sprite>(&character))
                shapeMorphs(*sprite);
        // What is shown gets a full limit of its own, for a small character may be shown many
        // times.
        parts = 0;
        measure(movie.stage, 0);
    }

private:
    void take(Tag tag, BitReader &in)
    {
        using enum Tag;
        switch (tag) {
        case SetBackgroundColor: movie.background = in.colour(false); return;
        case JPEGTables: bitmaps.jpegTables = in.rest(); return;
        case DefineShape: return define(in, [&] { return readShape(in, 1); });
        case DefineShape2: return define(in, [&] { return readShape(in, 2); });
        case DefineShape3: return define(in, [&] { return readShape(in, 3); });
        case DefineShape4: return define(in, [&] { return readShape(in, 4); });
        case DefineBits: return define(in, [&] { return bitmaps.readWithTables(in.rest()); });
        case DefineBitsJPEG2: return define(in, [&] { return bitmaps.readPicture(in.rest()); });
        case DefineBitsJPEG3: return define(in, [&] { return bitmaps.readWithAlpha(in, 3); });
        case DefineBitsJPEG4: return define(in, [&] { return bitmaps.readWithAlpha(in, 4); });
        case DefineBitsLossless: return define(in, [&] { return bitmaps.readLossless(in, false); });
        case DefineBitsLossless2: return define(in, [&] { return bitmaps.readLossless(in, true); });
        case DefineFont: return define(in, [&] { return readFont(in, 1); });
        case DefineFont2: return define(in, [&] { return readFont(in, 2); });
        case DefineFont3: return define(in, [&] { return readFont(in, 3); });
        case DefineText: return define(in, [&] { return readText(in, 1, movie); });
        case DefineText2: return define(in, [&] { return readText(in, 2, movie); });
        case DefineEditText: return define(in, [&] { return readEditText(in, movie); });
        case DefineSprite: return define(in, [&] { return readSprite(in); });
        case DefineButton: return define(in, [&] { return readButton(in, 1); });
        case DefineButton2: return define(in, [&] { return readButton(in, 2); });
        case DefineMorphShape: return keepMorph(in, 1);
        case DefineMorphShape2: return keepMorph(in, 2);
        default: arrange(movie.stage, tag, in);
        }
    }

    // The first character of a number stays: texts point into their fonts.
    void define(BitReader &in, const auto &readCharacter)
    {
        // Read in a statement of its own: as an argument beside readCharacter(), it might be read
        // after the contents.
        const int number = in.u16();
        add(number, readCharacter());
    }

    void add(int number, auto character)
    {
        // Both this and the font's name are taken before the character is moved away. Of two fonts
        // with the same name and weight, the first stays.
        count(1 + partsOf(character));
        if constexpr (std::is_same_v<decltype(character), Font>)
            movie.fonts.try_emplace({character.name, character.bold}, number);
        movie.characters.try_emplace(number, std::move(character));
    }

    // One damaged record does not empty a page, but many would take long.
    void attempt(const auto &readRecord)
    {
        try {
            readRecord();
        } catch (const Damaged &) {
            // At 50,000 each, twenty damaged records use up the limit exactly, and one more breaks
            // it even if nothing else counts.
            count(mostParts / 20);
        }
    }

    void keepMorph(BitReader &in, int version)
    {
        const int number = in.u16();
        // A copy, since the unpacked movie is gone when shapeMorphs() reads it.
        morphs.insert({number, {version, std::string(in.rest())}});
    }

    // At each ratio, a morph shape is a character of its own.
    void shapeMorphs(Sprite &sprite)
    {
        for (auto &[depth, instance] : sprite) {
            const auto morph = morphs.find(instance.character);
            if (morph == morphs.end())
                continue;
            // The number keeps the low 16 bits and the ratio takes the upper ones: character 5 at
            // ratio 2 becomes 131077, and at ratio 0 stays 5. Unsigned, because large ratios reach
            // the sign bit.
            instance.character |= int(unsigned(instance.ratio) << 16);
            // Instances at the same ratio share one shape.
            if (movie.characters.contains(instance.character))
                continue;
            attempt([&] {
                BitReader in(morph->second.bytes);
                add(instance.character, readMorphShape(in, morph->second.version, instance.ratio / 65535.));
            });
        }
    }

    static std::size_t partsOf(const Shape &shape) { return shape.edges; }
    static std::size_t partsOf(const QImage &) { return 100; } // even an empty one starts a decoder
    static std::size_t partsOf(const Text &text)
    {
        std::size_t parts = text.glyphs.size();
        for (const Shape &shape : text.ownShapes)
            parts += 10 + shape.edges; // which the system's font took long to draw
        return parts;
    }
    static std::size_t partsOf(const Sprite &sprite) { return sprite.size(); }
    static std::size_t partsOf(const Font &font) { return font.edges + font.glyphs.size(); }

    void count(std::size_t more)
    {
        parts += more;
        if (parts > mostParts)
            throw Unfit("the movie has too many parts");
    }

    // Walks all that will be shown, as often as it will be shown.
    QRectF measure(const Sprite &sprite, int nesting)
    {
        // Without this, the walk through a sprite that contains itself would not stop here; the
        // limit also ends plain nesting deeper than 32.
        if (nesting > deepestNesting)
            throw Unfit("a sprite contains itself");
        QRectF all;
        for (const auto &[depth, instance] : sprite) {
            // Limits the walk even where nothing is drawn: sprites that show others many times
            // multiply, and more than 100,000 instances end it.
            count(10);
            const QRectF own = measure(instance.character, nesting);
            // Has to be stored first, because bounds() looks it up. It is in the character's own
            // coordinates, to which bounds() applies placement and filters.
            movie.characterBounds[instance.character] = own;
            all |= movie.bounds(instance);
        }
        return all;
    }

    // A character of no kind tested here leaves the rectangle empty. Only sprites add to the
    // nesting.
    QRectF measure(int character, int nesting)
    {
        if (const auto *sprite = movie.find<Sprite>(character))
            return measure(*sprite, nesting + 1);
        QRectF all;
        if (const auto *shape = movie.find<Shape>(character)) {
            count(shape->edges);
            all = shape->bounds;
        } else if (const auto *image = movie.find<QImage>(character)) {
            all.setSize(image->size() * twipsPerPixel);
        } else if (const auto *text = movie.find<Text>(character)) {
            for (const Text::Glyph &glyph : text->glyphs) {
                count(1 + glyph.shape->edges);
                all |= glyph.matrix.mapRect(glyph.shape->bounds);
            }
        }
        return all;
    }

    struct Morph {
        int version;
        std::string bytes;
    };

    MovieDefinition &movie;
    std::map<int, Morph> morphs;
    Bitmaps bitmaps;
    std::size_t parts = 0;
};

MovieDefinition::Result made(const auto &fill)
{
    try {
        auto movie = std::make_unique<MovieDefinition>();
        fill(*movie);
        return movie;
    } catch (const Unfit &unfit) {
        return unfit.what();
    }
}

}

MovieInfo MovieInfo::of(std::string_view bytes)
{
    if (!isMovie(bytes))
        return {};
    // Only the start is unpacked, which keeps this cheap for large movies. Zeros fill up a short
    // one, so that the rectangle can still be read.
    std::string head = unpacked(bytes, longestFrame);
    head.resize(longestFrame);
    return {std::uint8_t(bytes[3]), BitReader(head).rectangle()};
}

int MovieInfo::width() const { return int(std::ceil(frame.width() / twipsPerPixel)); }

int MovieInfo::height() const { return int(std::ceil(frame.height() / twipsPerPixel)); }

MovieDefinition::Result MovieDefinition::read(std::string_view bytes)
{
    return made([&](MovieDefinition &movie) { Reader(movie).read(bytes); });
}

MovieDefinition::Result MovieDefinition::ofImage(std::string_view jpeg)
{
    return made([&](MovieDefinition &movie) {
        const QImage image = Bitmaps().readPicture(jpeg);
        // Also keeps the divisions below from a width or height of 0.
        if (image.isNull())
            throw Unfit("the picture cannot be read");
        const QRectF own({}, image.size() * twipsPerPixel);
        movie.info = imageInfo();
        movie.characters[1] = image;
        // Set by hand, as no Reader measures this movie, and bounds() needs it.
        movie.characterBounds[1] = own;
        movie.stage[1].character = 1;
        // Stretched to the frame, each way by itself: a picture half as wide as the frame is
        // scaled by 2 across.
        movie.stage[1].placement.matrix.scale(movie.info.frame.width() / own.width(),
                                              movie.info.frame.height() / own.height());
    });
}

int MovieDefinition::textureCount(std::string_view bytes)
{
    using enum Tag;
    constexpr std::array textures{DefineBits,         DefineBitsJPEG2, DefineBitsJPEG3,
                                  DefineBitsLossless, DefineBitsJPEG4, DefineBitsLossless2,
                                  DefineFont,         DefineFont2,     DefineFont3};
    try {
        int count = 0;
        // Counts tags without reading their contents, so damaged and repeated definitions count
        // too.
        forEachTagOf(bytes, [&](Tag tag, BitReader &) { count += std::ranges::count(textures, tag); });
        return count;
    } catch (const Unfit &) {
        return -1;
    }
}

QRectF MovieDefinition::bounds(const Instance &instance) const
{
    // Filters reach in the movie's pixels, so their margin is added after the placement and is not
    // scaled by it.
    const double reach = reachOf(instance.filters) * twipsPerPixel;
    return instance.placement.matrix.mapRect(characterBounds.at(instance.character))
        + QMarginsF(reach, reach, reach, reach);
}

}
