#include "classroom/ui/slides/swf/Texts.h"

#include "classroom/ui/slides/swf/Shapes.h"

namespace swf {
namespace {

constexpr std::size_t mostFontEdges = 1'000'000; // letters can share their bytes, so these set no limit
constexpr std::size_t mostLetters = 100'000;

enum FontFlag { IsBold = 0x01, HasWideCodes = 0x04, HasWideOffsets = 0x08, HasLayout = 0x80 };
enum TextFlag { HasX = 1, HasY = 2, HasColour = 4, HasFont = 8 };

// What stands behind the letters. Some writers leave it out, as only texts that are laid out here need it.
void readLayout(Font &font, BitReader in, int flags)
{
    const std::size_t count = font.glyphs.size(), width = flags & HasWideCodes ? 2 : 1;
    if (!(flags & HasLayout) || in.left() < count * (width + 2) + 6)
        return;
    for (std::size_t glyph = 0; glyph < count; ++glyph)
        font.glyphOf.try_emplace(width == 2 ? in.u16() : in.u8(), glyph);
    font.ascent = in.u16();
    font.descent = in.u16();
    in.u16(); // the space between lines, which each text sets itself
    for (std::size_t glyph = 0; glyph < count; ++glyph)
        font.advances.push_back(in.s16());
}

}

Font readFont(BitReader &in, int version)
{
    int flags = 0, count = 0;
    Font font{.glyphs = {}, .em = version == 3 ? 1024. * twipsPerPixel : 1024};
    if (version >= 2) {
        flags = in.u16();
        const std::string_view name = in.bytes(in.u8());
        font.name = QString::fromUtf8(name.substr(0, name.find('\0')));
        font.bold = flags & IsBold;
        count = in.u16();
    }
    const std::string_view table = in.rest();
    if (version == 1 && !table.empty())
        count = BitReader(table).u16() / 2;

    BitReader offsets(table);
    const auto nextOffset = [&] {
        return std::min<std::size_t>(flags & HasWideOffsets ? offsets.u32() : offsets.u16(), table.size());
    };
    std::size_t start = count ? nextOffset() : 0;
    for (; count > 0; --count) {
        const std::size_t next = count > 1 || version >= 2 ? nextOffset() : table.size();
        BitReader glyph(table.substr(start));
        const bool isBlank = next >= start && next - start < 2; // some writers give a space no outline at all
        font.glyphs.push_back(isBlank ? Shape() : readGlyph(glyph));
        start = next;
        font.edges += font.glyphs.back().edges;
        if (font.edges > mostFontEdges)
            throw Unfit("a font has too many edges");
    }
    if (version >= 2)
        readLayout(font, BitReader(table.substr(start)), flags | (version == 3 ? HasWideCodes : 0));
    return font;
}

Text readText(BitReader &in, int version, const MovieDefinition &movie)
{
    in.rectangle();
    const QTransform matrix = in.matrix();
    const int glyphBits = in.u8(), advanceBits = in.u8();
    if (glyphBits > 32 || advanceBits > 32)
        throw Damaged("a text is damaged");

    Text text;
    const Font *font = nullptr;
    QRgb colour = qRgb(0, 0, 0);
    double x = 0, y = 0, height = 0;
    std::size_t letters = 0;
    while (const int flags = in.left() ? in.u8() : 0) {
        if (flags & HasFont)
            font = movie.find<Font>(in.u16());
        if (flags & HasColour)
            colour = in.colour(version == 2);
        if (flags & HasX)
            x = in.s16();
        if (flags & HasY)
            y = in.s16();
        if (flags & HasFont)
            height = in.u16();
        for (int count = in.u8(); count > 0; --count) {
            if (++letters > mostLetters)
                throw Unfit("a text is too long");
            if (const std::size_t index = in.bits(glyphBits); font && index < font->glyphs.size()) {
                const double scale = height / font->em;
                text.glyphs.push_back({&font->glyphs[index], QTransform(scale, 0, 0, scale, x, y) * matrix, colour});
            }
            x += in.signedBits(advanceBits);
        }
    }
    return text;
}

}
