#include "platform/ui/TextBlock.h"

#include "platform/ui/Pictures.h"

#include <QPainter>

namespace {

constexpr QChar ellipsis(0x2026);
constexpr QChar square(0x53e3); // keeps a picture's place: an ideograph is as wide as its font's size
constexpr QColor linkColour(0x1a, 0x6f, 0xd4);

QTextCharFormat formatOf(const TextRun &run, const TextStyle &style)
{
    QTextCharFormat format;
    if (run.size > 0 || run.bold)
        format.setFont(theme::font(run.size > 0 ? run.size : style.size, run.bold || style.bold));
    if (!run.picture.isEmpty()) {
        format.setForeground(theme::clear);
    } else if (!run.link.isEmpty()) {
        format.setForeground(run.colour.isValid() ? run.colour : linkColour);
        format.setFontUnderline(true);
    } else if (run.colour.isValid()) {
        format.setForeground(run.colour);
    }
    return format;
}

}

TextBlock::TextBlock(const QList<TextRun> &parts, const TextStyle &look, const QFont &font, QSizeF space)
    : runs(parts), starts{0}, style(look), room(space)
{
    QString whole;
    QList<QTextLayout::FormatRange> formats;
    for (const TextRun &run : parts) {
        whole += run.picture.isEmpty() ? run.text : square;
        if (const QTextCharFormat format = formatOf(run, style); !format.isEmpty())
            formats.append({starts.last(), int(whole.size()) - starts.last(), format});
        starts.append(int(whole.size()));
    }
    layout.setFont(font);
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
    if (layout.lineCount() == shownLines && last.naturalTextWidth() <= room.width() + 0.5)
        return paintLine(painter, corner, last);
    TextStyle oneLine = style;
    oneLine.lines = 1;
    const TextBlock shortened(shortenedFrom(last.textStart()), oneLine, layout.font(), room);
    shortened.paintLine(painter, corner + QPointF(0, last.y()), shortened.layout.lineAt(0));
}

void TextBlock::paintLine(QPainter &painter, QPointF corner, const QTextLine &line) const
{
    line.draw(&painter, corner);
    for (int index = 0; index < runs.size(); ++index) {
        const int at = starts[index];
        if (runs[index].picture.isEmpty() || at < line.textStart() || at >= line.textStart() + line.textLength())
            continue;
        const int side = runs[index].size > 0 ? runs[index].size : style.size;
        const QPointF place(line.cursorToX(at), line.y() + (line.height() - side) / 2);
        painter.drawPixmap((corner + place).toPoint(), pictures::named(runs[index].picture, {side, side}));
    }
}

/// On one line.
QList<TextRun> TextBlock::runsBetween(int from, int to) const
{
    QList<TextRun> part;
    for (int index = 0; index < runs.size(); ++index) {
        const int first = std::max(from, starts[index]), end = std::min(to, starts[index + 1]);
        if (first >= end)
            continue;
        part.append(runs[index]);
        part.last().text = layout.text().mid(first, end - first).replace(QChar::LineSeparator, ' ');
    }
    return part;
}

/// The last line that fits stands for all that is left of the text.
QList<TextRun> TextBlock::shortenedFrom(int start) const
{
    const int enough = int(room.width()) + 1; // no letter is narrower than a point
    const TextBlock rest(runsBetween(start, start + enough), {.size = style.size, .bold = style.bold}, layout.font(),
                         {endless, endless});
    const double width = room.width() - QFontMetricsF(layout.font()).horizontalAdvance(ellipsis);
    const int fitting = rest.shownLines ? rest.layout.lineAt(0).xToCursor(width, QTextLine::CursorOnCharacter) : 0;
    return rest.runsBetween(0, fitting) << TextRun{.text = ellipsis};
}

QString TextBlock::linkAt(QPointF at) const
{
    for (int index = 0; index < shownLines; ++index) {
        const QTextLine line = layout.lineAt(index);
        if (!line.naturalTextRect().contains(at))
            continue;
        const int letter = line.xToCursor(at.x(), QTextLine::CursorOnCharacter);
        return runs.value(std::upper_bound(starts.begin(), starts.end(), letter) - starts.begin() - 1).link;
    }
    return {};
}
