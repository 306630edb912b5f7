/*
 * Breaks styled runs into lines within a room, and then measures, paints and searches them. The
 * constructor turns emoji into picture runs, joins everything into one string with a single
 * placeholder for each picture, and lets a QTextLayout break it. Runs and layout are tied together
 * by starts, the positions at which runs begin, so both must count characters alike. If the text
 * is cut off, paint() builds a second, one-line block for the last line, ending in an ellipsis.
 */
#include "platform/ui/controls/TextBlock.h"

#include "platform/ui/pictures/Pictures.h"

#include <QPainter>
#include <QPixmapCache>
#include <QRegularExpression>
#include <QTextBoundaryFinder>

namespace {

constexpr QChar ellipsis(0x2026);
constexpr QChar square(0x53e3); // keeps a picture's place: an ideograph is as wide as its font's size
constexpr QColor linkColour(0x1a, 0x6f, 0xd4);

// A cheap test on single units that spares ordinary text the search for character boundaries and
// the regular expression.
bool mayBeEmoji(QChar unit)
{
    return unit.isHighSurrogate() || unit == u'\xfe0f' || (unit >= u'\x231a' && unit <= u'\x2b55');
}

bool isEmoji(const QString &character)
{
    // Digits have the Emoji property too, so a character that is not shown as an emoji by default
    // needs the selector U+FE0F behind it.
    static const QRegularExpression emoji(R"(^(\p{Emoji_Presentation}|\p{Emoji}\x{fe0f}))");
    return std::ranges::any_of(character, mayBeEmoji) && character.contains(emoji);
}

// Qt unpacks the font's large picture of an emoji each time that it measures one, so that a hundred of them cost a
// frame. Each becomes a picture here, which is named by the emoji itself.
QList<TextRun> withEmojiAsPictures(const QList<TextRun> &parts)
{
    QList<TextRun> runs;
    for (const TextRun &part : parts) {
        const bool isPlain = !part.picture.isEmpty() || std::ranges::none_of(part.text, mayBeEmoji);
        // For a plain part the finder gets an empty string and finds no boundary, so the part is
        // appended whole after the loop.
        QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, isPlain ? QString() : part.text);
        qsizetype done = 0;
        for (qsizetype start = 0, end; (end = characters.toNextBoundary()) > 0; start = end) {
            const QString character = part.text.sliced(start, end - start);
            if (!isEmoji(character))
                continue;
            // In "a", an emoji of two units and "b", the boundaries are 1, 3 and 4: "a" is
            // appended, then the picture, and done becomes 3, which leaves "b" for the end.
            if (start > done)
                runs.emplace_back(part).text = part.text.sliced(done, start - done);
            // The copy keeps link, size and colour, so an emoji within a link still belongs to it.
            // Its text is still the whole part's, but the constructor puts a placeholder in its
            // stead.
            runs.emplace_back(part).picture = character;
            done = end;
        }
        runs.emplace_back(part).text = part.text.mid(done);
    }
    return runs;
}

constexpr int emojiMargin = 2; // some are a little wider than high

QPixmap pictureOfEmoji(const QString &emoji, int side, double density)
{
    // Size and density belong to the key, or a picture drawn for another screen or font size would
    // be found.
    const QString key = QString("emoji %1 %2 ").arg(side).arg(density) + emoji;
    QPixmap picture;
    if (QPixmapCache::find(key, &picture))
        return picture;
    const QRect frame(0, 0, side + 2 * emojiMargin, side + 2 * emojiMargin);
    // A side of 20 makes a frame of 24, which at a density of 2 is 48 pixels wide.
    picture = QPixmap(frame.size() * density);
    picture.setDevicePixelRatio(density);
    picture.fill(Qt::transparent);
    QFont font = theme::font(side);
    font.setFamilies({"Noto Color Emoji"});
    QPainter painter(&picture);
    painter.setFont(font);
    painter.drawText(frame.translated(0, 1), Qt::AlignCenter | Qt::TextDontClip, emoji); // letters sit low in a line
    painter.end();
    QPixmapCache::insert(key, picture);
    return picture;
}

void paintPicture(QPainter &painter, QPoint at, const QString &name, int side)
{
    // Names of pictures end in an ASCII character, emoji do not. The name must not be empty, which
    // the caller has checked.
    if (name.back().unicode() < 0x80)
        return painter.drawPixmap(at, pictures::named(name, {side, side}));
    // Moved back by the margin, so that the emoji itself and not its frame starts at the given
    // point.
    painter.drawPixmap(at - QPoint(emojiMargin, emojiMargin),
                       pictureOfEmoji(name, side, painter.device()->devicePixelRatioF()));
}

QTextCharFormat formatOf(const TextRun &run, const TextStyle &style)
{
    QTextCharFormat format;
    // Without a size or weight of its own, a run keeps the layout's font.
    if (run.size > 0 || run.bold)
        format.setFont(theme::font(run.size > 0 ? run.size : style.size, run.bold || style.bold));
    if (!run.picture.isEmpty()) {
        // The placeholder takes up room but must not be seen under the picture. Asked first, so
        // that a picture in a link is not underlined.
        format.setForeground(theme::clear);
    } else if (!run.link.isEmpty()) {
        format.setForeground(run.colour.isValid() ? run.colour : linkColour);
        format.setFontUnderline(true);
    } else if (run.colour.isValid()) {
        format.setForeground(run.colour);
    }
    return format;
}

// Neighbours that look alike become one: the layout's work grows with the square of their number.
void addFormat(QList<QTextLayout::FormatRange> &formats, const QTextLayout::FormatRange &next)
{
    QTextLayout::FormatRange *last = formats.isEmpty() ? nullptr : &formats.last();
    if (last && last->start + last->length == next.start && last->format == next.format)
        last->length += next.length;
    else if (!next.format.isEmpty())
        formats.append(next);
}

}

// Entry n of starts is where run n begins, and one more entry at the end holds the total length:
// "a", a picture and "bc" give 0, 1, 2, 4. That run n ends at entry n + 1 is relied on wherever
// positions are turned into runs.
TextBlock::TextBlock(const QList<TextRun> &parts, const TextStyle &look, const QFont &font, QSizeF space)
    : runs(withEmojiAsPictures(parts)), starts{0}, style(look), room(space)
{
    QString whole;
    QList<QTextLayout::FormatRange> formats;
    for (const TextRun &run : std::as_const(runs)) {
        whole += run.picture.isEmpty() ? run.text : square;
        addFormat(formats, {starts.last(), int(whole.size()) - starts.last(), formatOf(run, style)});
        starts.append(int(whole.size()));
    }
    layout.setFont(font);
    // QTextLayout breaks a line at the separator, not at a newline. One character replaces one, so
    // the positions in starts stay right.
    layout.setText(whole.replace('\n', QChar::LineSeparator));
    layout.setFormats(formats);
    layout.setCacheEnabled(true);
    breakLines();
}

void TextBlock::breakLines()
{
    QTextOption option(style.alignment & Qt::AlignHorizontal_Mask);
    option.setWrapMode(style.lines == 1 ? QTextOption::NoWrap : QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    double y = 0;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(room.width());
        line.setPosition({0, y});
        y += line.height();
        if (shownLines > 0 && (shownLines == style.lines || y > room.height() + 1))
            break;
        ++shownLines;
    }
    layout.endLayout();
}

QSizeF TextBlock::size() const
{
    QSizeF size(0, 0);
    for (int index = 0; index < shownLines; ++index) {
        const QTextLine line = layout.lineAt(index);
        size = {std::max(size.width(), line.naturalTextWidth()), size.height() + line.height()};
    }
    return size;
}

void TextBlock::paint(QPainter &painter, QPointF corner) const
{
    if (shownLines == 0)
        return;
    for (int index = 0; index + 1 < shownLines; ++index)
        paintLine(painter, corner, layout.lineAt(index));
    const QTextLine last = layout.lineAt(shownLines - 1);
    // Text can be cut in two ways: lines are left over, or a single unbroken line is wider than
    // the room. Half a point allows for rounding.
    if (layout.lineCount() == shownLines && last.naturalTextWidth() <= room.width() + 0.5)
        return paintLine(painter, corner, last);
    TextStyle oneLine = style;
    oneLine.lines = 1;
    const TextBlock shortened(shortenedFrom(last.textStart()), oneLine, layout.font(), room);
    // Painted by paintLine() and not by paint(), which would shorten again, without end, if even
    // the ellipsis is too wide. The new line lies at 0, so it is moved down to the place of the
    // old one.
    shortened.paintLine(painter, corner + QPointF(0, last.y()), shortened.layout.lineAt(0));
}

void TextBlock::paintLine(QPainter &painter, QPointF corner, const QTextLine &line) const
{
    if (painter.hasClipping() && !painter.clipBoundingRect().intersects(line.rect().translated(corner)))
        return;
    line.draw(&painter, corner);
    for (int index = 0; index < runs.size(); ++index) {
        const int at = starts[index];
        // A picture belongs to the line that holds its placeholder.
        if (runs[index].picture.isEmpty() || at < line.textStart() || at >= line.textStart() + line.textLength())
            continue;
        const int side = runs[index].size > 0 ? runs[index].size : style.size;
        const QPointF place(line.cursorToX(at), line.y() + (line.height() - side) / 2);
        paintPicture(painter, (corner + place).toPoint(), runs[index].picture, side);
    }
}

// On one line.
QList<TextRun> TextBlock::runsBetween(int from, int to) const
{
    QList<TextRun> part;
    for (int index = 0; index < runs.size(); ++index) {
        // With starts at 0, 5 and 8, the span from 3 to 6 takes two characters of the first run
        // and one of the second.
        const int first = std::max(from, starts[index]), end = std::min(to, starts[index + 1]);
        if (first >= end)
            continue;
        part.append(runs[index]);
        part.last().text = layout.text().mid(first, end - first).replace(QChar::LineSeparator, ' ');
    }
    return part;
}

// The last line that fits stands for all that is left of the text.
QList<TextRun> TextBlock::shortenedFrom(int start) const
{
    const int enough = int(room.width()) + 1; // no letter is narrower than a point
    const TextBlock rest(runsBetween(start, start + enough), {.size = style.size, .bold = style.bold}, layout.font(),
                         {endless, endless});
    const double width = room.width() - QFontMetricsF(layout.font()).horizontalAdvance(ellipsis);
    // The character under that point would be cut, so it is left out: in a room of 100 with an
    // ellipsis of 10 and letters 8 wide, 90 falls on letter 11, and the eleven before it end at
    // 88.
    const int fitting = rest.shownLines ? rest.layout.lineAt(0).xToCursor(width, QTextLine::CursorOnCharacter) : 0;
    return rest.runsBetween(0, fitting) << TextRun{.text = ellipsis};
}

QString TextBlock::linkAt(QPointF at) const
{
    for (int index = 0; index < shownLines; ++index) {
        const QTextLine line = layout.lineAt(index);
        // The natural rectangle ends with the words, so a tap in the blank beside a short line
        // hits no link.
        if (!line.naturalTextRect().contains(at))
            continue;
        const int letter = line.xToCursor(at.x(), QTextLine::CursorOnCharacter);
        // The last run that starts at or before the letter: with starts at 0, 5 and 8, letter 5
        // gives run 1. An index past the runs yields an empty link.
        return runs.value(std::upper_bound(starts.begin(), starts.end(), letter) - starts.begin() - 1).link;
    }
    return {};
}
