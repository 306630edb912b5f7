/*
 * Builds the same picture, a red square in the corner, in many ways, so that one expectation
 * serves for every kind of tag. Small helpers put together fills, lines, labels and placings as
 * bytes, and the list at the end combines them. The tags come without a file header; whoever uses
 * them wraps them with file(), on a page larger than the square so that red outside it can be
 * noticed. Within a variant a definition precedes its placing, and helpers share fixed ids, so
 * they fit together only as the list has them.
 */
#pragma once

#include "tests/classroom/ui/slides/MovieBytes.h"

#include <QBuffer>
#include <QImage>

namespace movie {

struct Variant {
    const char *name;
    // Only the records, so that a user can append more of them before wrapping.
    std::string tags;
};

// The format also names the Qt plugin that writes it. Quality 100 keeps the red of a JPEG close to
// pure; a user has to allow for a small loss all the same.
inline std::string redPicture(const char *format)
{
    QImage image(8, 8, QImage::Format_RGB32);
    image.fill(Qt::red);
    QBuffer buffer;
    image.save(&buffer, format, 100);
    return buffer.data().toStdString();
}

/// The ways in which a movie can say: red from (0, 0) to (1000, 1000), and nothing else.
inline std::vector<Variant> redSquares()
{
    using namespace std::string_literals;
    // Without alpha, unlike the colours that Qt returns for a pixel; where a record wants alpha,
    // opaque adds it as a fourth byte.
    constexpr QRgb red = 0xff0000, blue = 0x0000ff;
    const QPolygon corner = box(0, 0, 1000, 1000);
    // The red shape 9 is twice as wide and high as the square. It serves where something has to
    // hide or cut it: if the mask, the visibility or the state of a button is ignored, red spills
    // past 1000.
    const std::string square = shape(1, {solid(red)}, {corner}), all = shape(9, {solid(red)}, {box(0, 0, 2000, 2000)});
    // Takes its fill from bitmap 1, so a variant has to define a picture with that id first.
    const std::string filled = shape(2, {bitmapFill(1, 20)}, {corner}) + place(2, 1);
    // Outlines of letters are drawn on a grid of 1024 to the text height. At a height of 500 the
    // box of 1024 by 2048 becomes 500 by 1000, and two letters side by side make the square. The
    // font has to have id 1.
    const std::string letter = text(2, 1, red, 500, 2) + place(2, 1), tall = outlines({box(0, 0, 1024, 2048)});
    const std::string opaque = rgb(red) + u8(255), jpeg = redPicture("jpeg");
    // Where the frame header of a baseline JPEG begins. The variant with separate tables cuts here
    // and closes both halves with markers of their own. A progressive picture has another marker;
    // the search would then fail and substr throw.
    const std::size_t frame = jpeg.find("\xff\xc0");
    const auto gradient = [&](int type, int flags) {
        // Both stops, at 0 and 255, have the same red, so the area is plain red however the
        // gradient is spread, repeated or focused. The low bits hold the count of stops, 2, and
        // flags adds the modes above them.
        return u8(type) + matrix({}, 0.01) + u8(flags | 2) + u8(0) + opaque + u8(255) + opaque;
    };
    // For the shape tags after the first, with a fill handed in as bytes and no lines.
    const auto later = [&](Tag kind, const std::string &fill) {
        return laterShape(1, kind, fill, "", outlines({corner})) + place(1, 1);
    };
    const auto placedWith = [](int flags, int depth, int id, const std::string &rest) {
        // The 6 says that an id and a matrix are present. Whatever else flags announces has to
        // follow in rest, in the order of the format, as nothing here checks that the two agree.
        return tag(Tag::PlaceObject3, u16(flags | 6) + u16(depth) + u16(id) + matrix() + rest);
    };
    // One letter, F, with wide codes and a layout. Offsets count from the start of their own
    // table: two entries of two bytes put the outline at 4 and the codes right behind it. The
    // advance of 1024 is a full text height, so at 500 two letters are 1000 wide. Ascent 0 makes
    // them hang down from the top of the line.
    const std::string labelFont = tag(Tag::DefineFont2,
                                      u16(1) + u16(0x84) + u8(1) + "F" + u16(1) + u16(4) + u16(4 + int(tall.size()))
                                          + tall + u16('F') + u16(0) + u16(0) + u16(0) + u16(1024) + rectangle({}));
    const auto label = [&](int flags, const std::string &words) { // 40 twips are left free around its words
        // The field is 1080 wide, 1000 and a margin of 40 on either side, and is placed at -40, so
        // its words begin at 0. With FF exactly as wide as the room left, alignment to the right
        // gives the same place. In the marked-up text, size 25 is in pixels, 25 * 20 = 500 twips.
        return labelFont
            + tag(Tag::DefineEditText,
                  u16(2) + rectangle({1080, 3000}) + u16(0x85 | flags) + u16(1) + u16(500) + opaque + u8(0) + words
                      + u8(0))
            + place(2, 1, {-40, -40});
    };
    const auto stroked = [&](Tag kind, const std::string &line, QPoint from, QPoint step) {
        // The line is 1000 wide, so it reaches 500 to either side of its path: from (0, 500) over
        // 1000 to the right it covers the square exactly, provided that its ends are flat. The dot
        // has no length at all and gets its whole square from its two square ends.
        return laterShape(1, kind, "", u16(1000) + line, lineFrom(from, step)) + place(1, 1);
    };
    const auto letters = [&](int bits, int first, int second) { // each is 500 wide
        // Four glyphs at 0, 500, 1000 and 1500: the first two fill the square, the other two lie
        // outside and must leave nothing. They are a letter without an outline, or index 300 in a
        // font of one glyph, which is why that variant needs nine bits an index.
        return tag(Tag::DefineText2,
                   u16(2) + rectangle({}) + matrix() + u8(bits) + u8(16) + u8(0x8c) + u16(1) + opaque + u16(500) + u8(4)
                       + Bits()
                             .put(bits, first)
                             .put(16, 500)
                             .put(bits, first)
                             .put(16, 500)
                             .put(bits, second)
                             .put(16, 500)
                             .put(bits, second)
                             .put(16, 0)
                             .bytes
                       + u8(0))
            + place(2, 1);
    };
    // Wrong colours are used on purpose where only the right arithmetic gives red: yellow times
    // magenta is (255, 255, 0) times (255, 0, 255), which leaves (255, 0, 0). Blue masks must
    // never be seen themselves; 1000 by 2000 and 2000 by 1000 overlap in just the square. Half way
    // between 500 by 1800 and 1500 by 200 lies 1000 by 1000. The line that keeps its width is
    // drawn ten times too long and placed at a tenth, so only its length may shrink.
    return {
        {"the first kind of placing", square + tag(Tag::PlaceObject, u16(1) + u16(1) + matrix())},
        {"the first kind, with colours",
         shape(1, {solid(0xffffff)}, {corner})
             + tag(Tag::PlaceObject,
                   u16(1) + u16(1) + matrix() + Bits().put(2, 1).put(4, 10).put(10, 256).put(20, 0).bytes)},
        {"the third kind", square + tag(Tag::PlaceObject3, u16(0x06) + u16(1) + u16(1) + matrix())},
        {"hidden behind its filters",
         square + place(1, 1) + all
             + tag(Tag::PlaceObject3,
                   u16(0x2302) + u16(2) + u16(9) + u8(2) + u8(1) + std::string(9, 1) + u8(4) + u8(2)
                       + std::string(29, 1) + u8(1) + u8(0))},
        {"yellow times magenta",
         shape(1, {solid(0xffff00)}, {corner}) + shape(2, {solid(0xff00ff)}, {corner}) + place(1, 1)
             + placedWith(0x0200, 2, 2, u8(3))},
        {"cyan inverted",
         shape(1, {solid(0x00ffff)}, {corner}) + shape(2, {solid(blue)}, {corner}) + place(1, 1)
             + placedWith(0x0200, 2, 2, u8(10))},
        {"white behind a filter of colours",
         shape(1, {solid(0xffffff)}, {corner})
             + placedWith(0x0100, 1, 1,
                          u8(1) + u8(6) + u32(0x3f800000) + std::string(4 * 17, 0) + u32(0x3f800000) + u32(0))},
        {"behind a damaged record", tag(Tag::DefineShape, u16(7)) + square + place(1, 1)},
        {"a button that nobody touches",
         square + all
             + tag(Tag::DefineButton,
                   u16(2) + u8(1) + u16(1) + u16(1) + matrix() + u8(14) + u16(9) + u16(2) + matrix() + u8(0))
             + place(2, 1)},
        {"moved and removed",
         square + place(1, 1, {900, 900}) + tag(Tag::PlaceObject2, u8(0x05) + u16(1) + matrix())
             + place(1, 2, {1000, 1000}) + tag(Tag::RemoveObject2, u16(2))},
        {"only the first frame", square + place(1, 1) + tag(Tag::ShowFrame, "") + place(1, 2, {1000, 1000})},
        {"a mask within a mask",
         shape(1, {solid(blue)}, {box(0, 0, 1000, 2000)}) + shape(2, {solid(blue)}, {box(0, 0, 2000, 1000)}) + all
             + place(1, 1, {}, {}, 3) + place(2, 2, {}, {}, 3) + place(9, 3)},
        {"a mask that reaches beyond the one around it",
         shape(1, {solid(blue)}, {box(0, 0, 1000, 2000)}) + shape(2, {solid(blue)}, {box(0, 0, 2000, 1000)}) + all
             + place(1, 1, {}, {}, 2) + place(2, 2, {}, {}, 3) + place(9, 3)},
        {"a mask that only a script would draw", sprite(8, "") + square + place(8, 1, {}, {}, 2) + place(1, 2)},
        {"letters as a mask",
         font(1, 1, {box(0, 0, 1024, 2048)}) + text(2, 1, blue, 500, 2) + all + place(2, 1, {}, {}, 2) + place(9, 2)},

        {"new styles in the first shape",
         tag(Tag::DefineShape,
             u16(1) + rectangle({}) + u8(0) + u8(0) + u8(0) + Bits().put(6, 0b010000).bytes + u8(1) + solid(red) + u8(0)
                 + outlines({corner}))
             + place(1, 1)},
        {"a shape half way to another",
         tag(Tag::DefineMorphShape,
             u16(1) + rectangle({}) + rectangle({}) + u32(11 + outlines({corner}).size()) + u8(1) + u8(0) + opaque
                 + opaque + u8(0) + outlines({box(0, 0, 500, 1800)}) + outlines({box(0, 0, 1500, 200)}))
             + tag(Tag::PlaceObject2, u8(0x16) + u16(1) + u16(1) + matrix() + u16(32768))},
        {"a long count of styles",
         tag(Tag::DefineShape2, u16(1) + rectangle({}) + u8(255) + u16(1) + solid(red) + u8(0) + outlines({corner}))
             + place(1, 1)},
        {"a gradient that repeats", later(Tag::DefineShape3, gradient(0x10, 0x80))},
        {"a gradient of light with a focus", later(Tag::DefineShape4, gradient(0x13, 0x50) + u16(128))},
        {"filled where it winds twice",
         laterShape(1, Tag::DefineShape4, u8(0) + opaque, "", outlines({corner, corner}), true) + place(1, 1)},
        {"a line with flat ends and a mitre",
         stroked(Tag::DefineShape4, u8(0x60) + u8(1) + u16(768) + opaque, {0, 500}, {1000, 0})},
        {"a filled line", stroked(Tag::DefineShape4, u8(0x48) + u8(1) + gradient(0x12, 0), {500, 0}, {0, 1000})},
        {"a line that keeps its width",
         stroked(Tag::DefineShape4, u8(0x46) + u8(1) + opaque, {0, 5000}, {10000, 0})
             + tag(Tag::PlaceObject2, u8(0x05) + u16(1) + matrix({}, 0.1))},
        {"a dot", stroked(Tag::DefineShape4, u8(0x80) + u8(2) + opaque, {500, 500}, {})},

        {"a colour table", lossless(1, 3, {1, 1}, rgb(blue) + rgb(red) + "\1\0\0\0"s, 2) + filled},
        {"a colour table with alpha",
         lossless(1, 3, {1, 2}, u32(0) + opaque + "\1\0\0\0\1\0\0\0"s, 2, Tag::DefineBitsLossless2) + filled},
        {"15 bits", lossless(1, 4, {1, 1}, "\x7c\0\0\0"s) + filled},
        {"24 bits", lossless(1, 5, {1, 1}, u8(0) + rgb(red)) + filled},
        {"tiles",
         lossless(1, 5, {1, 1}, u8(0) + rgb(red)) + shape(2, {u8(0x42) + u16(1) + matrix({}, 40)}, {corner})
             + place(2, 1)},
        {"a stray end before a JPEG", tag(Tag::DefineBitsJPEG2, u16(1) + "\xff\xd9\xff\xd8" + jpeg) + filled},
        {"a JPEG and its tables",
         tag(Tag::JPEGTables, jpeg.substr(0, frame) + "\xff\xd9")
             + tag(Tag::DefineBits, u16(1) + "\xff\xd8" + jpeg.substr(frame)) + filled},
        {"a JPEG with alpha",
         tag(Tag::DefineBitsJPEG3, u16(1) + u32(jpeg.size()) + jpeg + packed(std::string(64, '\xff'))) + filled},
        {"a JPEG with alpha and smoothing",
         tag(Tag::DefineBitsJPEG4, u16(1) + u32(jpeg.size()) + u16(0) + jpeg + packed(std::string(64, '\xff')))
             + filled},
        {"a PNG", tag(Tag::DefineBitsJPEG2, u16(1) + redPicture("png")) + filled},

        {"the first font", font(1, 1, {box(0, 0, 1024, 2048)}) + letter},
        {"the second font", font(1, 2, {box(0, 0, 1024, 2048)}) + letter},
        {"a space without an outline",
         tag(Tag::DefineFont2, u16(1) + u16(8) + u8(0) + u16(2) + u32(12) + u32(12) + u32(12 + tall.size()) + tall)
             + letters(1, 1, 0)},
        {"a label", label(0, "FF")},
        {"a label of several lines and colours",
         label(0x0240, "<p align=\"right\"><font size=\"25\" color=\"#ff0000\">FF</font></p>")},
        {"the third font",
         tag(Tag::DefineFont3,
             u16(1) + u16(4) + u8(0) + u16(1) + u16(4) + u16(4 + int(tall.size()))
                 + outlines({box(0, 0, 20480, 40960)}))
             + letters(9, 0, 300)},
    };
}

}
