#pragma once

#include "classroom/ui/slides/swf/Timeline.h"

#include <QByteArray>
#include <QPolygon>

/// Writes small movies for tests. Every length is in twips.
namespace movie {

using swf::Tag;

class Bits
{
public:
    Bits &put(int width, std::int64_t value)
    {
        for (int bit = width - 1; bit >= 0; --bit, ++count) {
            if (count % 8 == 0)
                bytes += '\0';
            bytes.back() |= char((value >> bit & 1) << (7 - count % 8));
        }
        return *this;
    }

    std::string bytes;

private:
    std::size_t count = 0;
};

inline std::string u8(int value) { return {char(value)}; }
inline std::string u16(int value) { return u8(value) + u8(value >> 8); }
inline std::string u32(std::size_t value) { return u16(int(value)) + u16(int(value >> 16)); }
inline std::string rgb(QRgb colour) { return u8(qRed(colour)) + u8(qGreen(colour)) + u8(qBlue(colour)); }
inline std::string tag(Tag tag, const std::string &content)
{
    return u16(int(tag) << 6 | 63) + u32(content.size()) + content;
}
inline std::string packed(const std::string &bytes)
{
    return qCompress(QByteArray::fromStdString(bytes)).mid(4).toStdString();
}

inline std::string rectangle(QSize size)
{
    return Bits().put(5, 20).put(20, 0).put(20, size.width()).put(20, 0).put(20, size.height()).bytes;
}

inline std::string matrix(QPoint shift = {}, double scale = 1)
{
    const auto fixed = std::int64_t(scale * 65536);
    return Bits()
        .put(1, 1)
        .put(5, 30)
        .put(30, fixed)
        .put(30, fixed)
        .put(1, 0)
        .put(5, 20)
        .put(20, shift.x())
        .put(20, shift.y())
        .bytes;
}

inline QPolygon box(int x, int y, int width, int height)
{
    return QList<QPoint>{{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
}

/// The records of closed figures; the first has fill 1, the second fill 2, and so on up to `fills`.
inline std::string outlines(const QList<QPolygon> &figures, int fills = 1)
{
    Bits bits;
    bits.put(4, 4).put(4, 0);
    for (int i = 0; const QPolygon &figure : figures) {
        bits.put(6, 0b000101).put(5, 20).put(20, figure.last().x()).put(20, figure.last().y()).put(4, i++ % fills + 1);
        for (QPoint at = figure.last(); const QPoint &next : figure) {
            bits.put(2, 0b11).put(4, 15).put(1, 1).put(17, next.x() - at.x()).put(17, next.y() - at.y());
            at = next;
        }
    }
    return bits.put(6, 0).bytes;
}

inline std::string solid(QRgb colour) { return u8(0) + rgb(colour); }
inline std::string bitmapFill(int bitmap, double scale) { return u8(0x41) + u16(bitmap) + matrix({}, scale); }

inline std::string shape(int id, const std::vector<std::string> &fills, const QList<QPolygon> &figures)
{
    std::string styles = u8(int(fills.size()));
    for (const std::string &fill : fills)
        styles += fill;
    return tag(Tag::DefineShape, u16(id) + rectangle({}) + styles + u8(0) + outlines(figures, int(fills.size())));
}

/// DefineShape 2 to 4 with one fill style, or one line style.
inline std::string laterShape(int id, Tag kind, const std::string &fill, const std::string &line,
                              const std::string &records, bool winding = false)
{
    const std::string head =
        u16(id) + rectangle({}) + (kind == Tag::DefineShape4 ? rectangle({}) + u8(winding ? 4 : 0) : "");
    return tag(kind, head + u8(!fill.empty()) + fill + u8(!line.empty()) + line + records);
}

/// The records of a line in the first line style.
inline std::string lineFrom(QPoint from, QPoint step)
{
    Bits bits;
    bits.put(4, 0).put(4, 1).put(6, 0b001001).put(5, 20).put(20, from.x()).put(20, from.y()).put(1, 1);
    return bits.put(2, 0b11).put(4, 15).put(1, 1).put(17, step.x()).put(17, step.y()).put(6, 0).bytes;
}

inline std::string lossless(int id, int format, QSize size, const std::string &pixels, int colours = 0,
                            Tag kind = Tag::DefineBitsLossless)
{
    return tag(kind,
               u16(id) + u8(format) + u16(size.width()) + u16(size.height()) + (colours ? u8(colours - 1) : "")
                   + packed(pixels));
}

/// DefineFont 1 or 2 with one letter, and a text that repeats it.
inline std::string font(int id, int version, const QList<QPolygon> &letter)
{
    if (version == 1)
        return tag(Tag::DefineFont, u16(id) + u16(2) + outlines(letter));
    return tag(Tag::DefineFont2,
               u16(id) + u16(0) + u8(1) + "F" + u16(1) + u16(4) + u16(4 + int(outlines(letter).size()))
                   + outlines(letter));
}

inline std::string text(int id, int font, QRgb colour, int height, int letters)
{
    Bits glyphs;
    for (int i = 0; i < letters; ++i)
        glyphs.put(1, 0).put(16, height);
    return tag(Tag::DefineText,
               u16(id) + rectangle({}) + matrix() + u8(1) + u8(16) + u8(0x8c) + u16(font) + rgb(colour) + u16(height)
                   + u8(letters) + glyphs.bytes + u8(0));
}

inline std::string place(int id, int depth, QPoint at = {}, const std::string &name = {}, int clipDepth = 0)
{
    return tag(Tag::PlaceObject2,
               u8(0x26 | (clipDepth ? 0x40 : 0)) + u16(depth) + u16(id) + matrix(at) + name + u8(0)
                   + (clipDepth ? u16(clipDepth) : ""));
}

inline std::string sprite(int id, const std::string &tags)
{
    return tag(Tag::DefineSprite, u16(id) + u16(1) + tags + u16(0));
}

inline std::string file(QSize size, const std::string &tags, bool compressed = false)
{
    const std::string body = rectangle(size) + u32(0) + tags + tag(Tag::ShowFrame, "") + u16(0);
    return (compressed ? "CWS" : "FWS") + u8(9) + u32(body.size() + 8) + (compressed ? packed(body) : body);
}

}
