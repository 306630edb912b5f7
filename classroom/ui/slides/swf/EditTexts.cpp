/*
 * Reads the record of one text field and sets its words at once as placed outlines, in twips.
 * readEditText takes the fields in their fixed order and hands the text to Layout, plain or as
 * HTML. There each character becomes a Letter with its measures, from the movie's font or the
 * system's; once the whole text is in, text() breaks the letters into lines and places them.
 * Glyphs point into the movie's fonts or the result's own shapes, so the movie must outlive the
 * result.
 */
#include "classroom/ui/slides/swf/EditTexts.h"

#include "classroom/ui/slides/swf/BitReader.h"

#include <QFontMetricsF>
#include <QGuiApplication>
#include <QRegularExpression>

namespace swf {
namespace {

constexpr qsizetype longestText = 20'000;
constexpr double gutter = 2 * twipsPerPixel; // between the text and the border of its field
constexpr double systemEm = 1024;

// The order counts: the record's alignment byte goes into Style::align as it is, and place()
// treats a number beyond 2 as Left.
enum Align { Left, Right, Centre };

struct Style {
    const Font *font = nullptr;
    QString face;
    bool bold = false;
    double height = 12 * twipsPerPixel;
    QRgb colour = qRgb(0, 0, 0);
    int align = Left;
};

enum TextFlag {
    HasFont = 0x01,
    HasMaxLength = 0x02,
    HasColour = 0x04,
    IsSecret = 0x10,
    WordWrap = 0x40,
    HasText = 0x80,
    IsHtml = 0x0200,
    HasBorder = 0x0800,
    HasLayout = 0x2000,
    HasFontClass = 0x8000
};

struct Letter {
    QChar sign;
    const Shape *shape = nullptr;
    QRgb colour = 0;
    int align = Left;
    double scale = 1, advance = 0, ascent = 0, descent = 0; // the last three in twips
};

Shape outlineOf(const QPainterPath &path)
{
    Area area{QBrush(Qt::black)};
    area.path = path;
    const std::size_t edges = path.elementCount();
    return {.layers = {{{area}, {}}}, .bounds = path.controlPointRect(), .edges = edges, .length = path.length()};
}

// Sets the words of one field in lines.
class Layout
{
public:
    Layout(const MovieDefinition &movie, QRectF field) : movie(movie), field(field) {}

    // White, with a black line around it.
    void addBox(const QRectF &bounds)
    {
        // Glyphs hold pointers into ownShapes, so that container must keep its elements in place
        // while it grows. The box joins the glyphs at once and letters only in text(), so it lies
        // beneath them.
        QPainterPath box;
        box.addRect(bounds);
        result.glyphs.push_back({&result.ownShapes.emplace_back(outlineOf(box)), {}, qRgb(255, 255, 255)});
        // A second rectangle in the same path, one pixel further in, is a hole under the path's
        // default odd-even rule, which leaves a frame.
        box.addRect(bounds.adjusted(twipsPerPixel, twipsPerPixel, -twipsPerPixel, -twipsPerPixel));
        result.glyphs.push_back({&result.ownShapes.emplace_back(outlineOf(box)), {}, qRgb(0, 0, 0)});
    }

    void add(QString text, const Style &style)
    {
        for (const QChar sign : text.replace("\r\n", "\n").replace('\r', '\n'))
            letters.push_back(letterOf(sign, style));
    }

    // The few tags of HTML that a movie may use.
    void addHtml(const QString &html, Style style)
    {
        // Groups 1 to 3 hold the slash, name and attributes of a tag, group 4 a run of text. A
        // less-than sign that opens no tag matches neither and is dropped.
        static const QRegularExpression piece("<(/?)(\\w+)([^>]*)>|([^<]+)");
        static const QRegularExpression attribute("(\\w+)\\s*=\\s*[\"']([^\"']*)");
        std::vector<Style> outer;
        for (auto pieces = piece.globalMatch(html); pieces.hasNext();) {
            const QRegularExpressionMatch match = pieces.next();
            const QString tag = match.captured(2).toLower();
            if (tag.isEmpty()) {
                add(plain(match.captured(4)), style);
            } else if (tag == "br" || tag == "sbr") {
                add("\n", style);
            } else if (!match.captured(1).isEmpty()) {
                if (tag == "p" || tag == "li")
                    add("\n", style);
                // Names are not compared: a closing tag brings back the style saved last, or
                // leaves the style as it is when none is saved.
                if (!outer.empty()) {
                    style = outer.back();
                    outer.pop_back();
                }
            } else {
                outer.push_back(style);
                style.bold |= tag == "b";
                for (auto given = attribute.globalMatch(match.captured(3)); given.hasNext();)
                    change(style, given.next());
                // Comes after the attributes, because face and weight choose the font together.
                style.font = fontFor(style);
            }
        }
    }

    Text text(bool wraps, double indent, double leading)
    {
        double top = field.top();
        // Ends because endOfLine() returns a place beyond start. A line that begins above the
        // bottom is set whole, even if it runs over.
        for (std::size_t start = 0; start < letters.size() && top < field.bottom();) {
            const bool isFirst = start == 0 || letters[start - 1].sign == '\n';
            const double left = field.left() + (isFirst ? indent : 0);
            const std::size_t end = endOfLine(start, wraps ? field.right() - left : 1e9);
            top += place(start, end, left, top) + leading;
            start = end;
        }
        // Moved, because a copy's glyphs would still point at the shapes kept here. This leaves
        // the Layout spent, so text() is for one call.
        return std::move(result);
    }

private:
    static QString plain(QString text)
    {
        // The ampersand comes last, or an escaped ampersand followed by lt; would be unescaped
        // twice and end as a less-than sign.
        return text.replace("&lt;", "<")
            .replace("&gt;", ">")
            .replace("&quot;", "\"")
            .replace("&apos;", "'")
            .replace("&nbsp;", " ")
            .replace("&amp;", "&");
    }

    static void change(Style &style, const QRegularExpressionMatch &attribute)
    {
        const QString name = attribute.captured(1).toLower(), value = attribute.captured(2);
        if (name == "face")
            style.face = value;
        else if (name == "size")
            style.height = std::clamp(value.toDouble(), 1., 1000.) * twipsPerPixel;
        else if (name == "color")
            style.colour = QColor(value).rgb();
        else if (name == "align")
            style.align = value == "right" ? Right : value == "center" ? Centre : Left;
    }

    const Font *fontFor(const Style &style) const
    {
        // The wanted weight first, then the other: bold text in a face that the movie has only in
        // regular takes the regular font. A face that the movie lacks leaves the present font.
        for (const bool bold : {style.bold, !style.bold})
            if (const auto found = movie.fonts.find({style.face, bold}); found != movie.fonts.end())
                return movie.find<Font>(found->second);
        return style.font;
    }

    Letter letterOf(QChar sign, const Style &style)
    {
        Letter letter{sign, nullptr, style.colour, style.align};
        const Font *font = style.font;
        const bool isDrawn = font && font->glyphOf.contains(sign.unicode());
        // A line end passes without a glyph, for the font's heights alone, which keep an empty
        // line open. Other signs that the font lacks go to the system's font.
        if (!isDrawn && !(font && sign == '\n'))
            return systemLetter(letter, style);
        letter.scale = style.height / font->em;
        letter.ascent = font->ascent * letter.scale;
        letter.descent = font->descent * letter.scale;
        if (isDrawn) {
            const std::size_t glyph = font->glyphOf.at(sign.unicode());
            letter.shape = &font->glyphs[glyph];
            letter.advance = font->advances[glyph] * letter.scale;
        }
        return letter;
    }

    Letter systemLetter(Letter letter, const Style &style)
    {
        if (!qobject_cast<QGuiApplication *>(QCoreApplication::instance()))
            return letter; // there are no fonts without one
        // Built anew only when face or weight changes, since a font for each letter is costly.
        // Size plays no part: outlines are taken at systemEm and scaled to the style's height.
        if (!system || system->font.families().value(0) != style.face || system->font.bold() != style.bold)
            system.emplace(style);
        const auto &[font, metrics] = *system;
        letter.scale = style.height / systemEm;
        letter.ascent = metrics.ascent() * letter.scale;
        letter.descent = metrics.descent() * letter.scale;
        if (letter.sign != '\n') {
            QPainterPath path;
            path.addText(0, 0, font, letter.sign);
            letter.shape = &result.ownShapes.emplace_back(outlineOf(path));
            letter.advance = metrics.horizontalAdvance(letter.sign) * letter.scale;
        }
        return letter;
    }

    // Behind the last letter that fits, and best behind a space or an ideograph.
    std::size_t endOfLine(std::size_t start, double width) const
    {
        // 0 means no place to break yet; a real one is at least start + 1.
        std::size_t best = 0;
        for (std::size_t i = start; i < letters.size(); ++i) {
            const QChar sign = letters[i].sign;
            if (sign == '\n')
                return i + 1;
            width -= letters[i].advance;
            // Spaces may hang over the edge, and a line takes at least one letter, so that text()
            // gets on. With 35 twips and letters of 10, "ab cd" breaks behind the space, as c
            // leaves -5; "abcd" breaks before d.
            if (width < 0 && !sign.isSpace() && i > start)
                return best ? best : i;
            if (sign.isSpace() || sign.unicode() >= 0x2e80)
                best = i + 1;
        }
        return letters.size();
    }

    // The height of the line.
    double place(std::size_t start, std::size_t end, double x, double top)
    {
        double width = 0, ascent = 0, descent = 0;
        for (std::size_t i = start; i < end; ++i) {
            width += letters[i].advance;
            ascent = std::max(ascent, letters[i].ascent);
            descent = std::max(descent, letters[i].descent);
        }
        // With 400 twips left over, a centred line moves by 200. Without wrapping the rest may be
        // negative, and a long line that is centred or set right then sticks out to the left.
        const double free = field.right() - x - width;
        const int align = letters[start].align;
        x += align == Right ? free : align == Centre ? free / 2 : 0;
        for (std::size_t i = start; i < end; ++i) {
            const Letter &letter = letters[i];
            if (letter.shape)
                result.glyphs.push_back(
                    {letter.shape, QTransform(letter.scale, 0, 0, letter.scale, x, top + ascent), letter.colour});
            x += letter.advance;
        }
        return ascent + descent;
    }

    struct SystemFont {
        // metrics has no default constructor, so it starts with the unfinished font and is
        // replaced once face, size and weight are set.
        explicit SystemFont(const Style &style) : font(QGuiApplication::font()), metrics(font)
        {
            font.setFamilies({style.face, font.family()});
            font.setPixelSize(int(systemEm));
            font.setBold(style.bold);
            metrics = QFontMetricsF(font);
        }

        QFont font;
        QFontMetricsF metrics;
    };

    const MovieDefinition &movie;
    const QRectF field;
    Text result;
    std::optional<SystemFont> system;
    std::vector<Letter> letters;
};

}

// Fields follow one another without marks, so one that a flag announces must be read even where
// its value is dropped, or those behind it shift.
Text readEditText(BitReader &in, const MovieDefinition &movie)
{
    const QRectF bounds = in.rectangle();
    const int flags = in.u16();
    Style style;
    if (flags & HasFont)
        style.font = movie.find<Font>(in.u16());
    if (flags & HasFontClass)
        in.text();
    if (flags & (HasFont | HasFontClass))
        style.height = in.u16();
    if (flags & HasColour)
        style.colour = in.colour(true);
    if (flags & HasMaxLength)
        in.u16();
    double leftMargin = 0, rightMargin = 0, indent = 0, leading = 0;
    if (flags & HasLayout) {
        style.align = in.u8();
        leftMargin = in.u16();
        rightMargin = in.u16();
        indent = in.u16();
        leading = in.s16();
    }
    in.text(); // the variable that scripts know it by
    // With the font's own name and weight in the style, a b tag can find the bold font of the same
    // face, and the system can look for that face too.
    if (style.font) {
        style.face = style.font->name;
        style.bold = style.font->bold;
    }

    Layout layout(movie, bounds.adjusted(gutter + leftMargin, gutter, -gutter - rightMargin, 0));
    if (flags & HasBorder)
        layout.addBox(bounds);
    if (flags & HasText && !(flags & IsSecret)) {
        const QString text = QString::fromStdString(in.text()).left(longestText);
        if (flags & IsHtml)
            layout.addHtml(text, style);
        else
            layout.add(text, style);
    }
    return layout.text(flags & WordWrap, indent, leading);
}

}
