/*
 * Turns text and a style into lines on the screen. The setters store both, and each painting or
 * hit test builds a fresh TextBlock from them for the present contents rectangle, so no layout can
 * go stale. Painting and the search for a link share block() and cornerOf(), so that a tap is
 * looked up where the words were drawn. The free functions at the end measure a text in the same
 * way without a label.
 */
#include "platform/ui/controls/Label.h"

#include "platform/ui/controls/TextBlock.h"

#include <QMouseEvent>
#include <QPainter>

#include <cmath>

namespace {

QSizeF wholeSize(const QList<TextRun> &runs, TextStyle style, const QFont &font, double width)
{
    // With no limit on lines the whole text is measured, and a width of 0 leaves just the line
    // breaks that the text itself has.
    style.lines = 0;
    style.alignment = Qt::AlignLeft;
    return TextBlock(runs, style, font, {width > 0 ? width : TextBlock::endless, TextBlock::endless}).size();
}

}

Label::Label(QWidget *parent) : Label({}, {}, parent) {}

Label::Label(const QString &text, const TextStyle &look, QWidget *parent) : QLabel(parent)
{
    setTextFormat(Qt::PlainText);
    setStyle(look);
    setText(text);
}

void Label::setStyle(const TextStyle &look)
{
    style = look;
    setFont(theme::font(style.size, style.bold));
    setAlignment(style.alignment);
    setWordWrap(style.lines != 1);
    update();
}

void Label::setRuns(const QList<TextRun> &wanted)
{
    runs = wanted;
    QString whole;
    for (const TextRun &run : wanted)
        whole += run.text;
    // The base class keeps the joined words. Its setText() must be named in full, as
    // Label::setText() calls setRuns() and would never return.
    QLabel::setText(whole);
    update();
}

int Label::heightForWidth(int width) const
{
    const TextBlock lines(runs, style, font(), {double(width), TextBlock::endless});
    return int(std::ceil(lines.size().height()));
}

QSize Label::sizeHint() const
{
    const QSizeF size = wholeSize(runs, style, font(), 0);
    return {int(std::ceil(size.width())), int(std::ceil(size.height()))};
}

TextBlock Label::block() const { return {runs, style, font(), contentsRect().size()}; }

QPointF Label::cornerOf(const TextBlock &block) const
{
    const double spare = contentsRect().height() - block.size().height();
    // A text 30 high in a room of 40 starts at 5 when centred, at 10 when it stands at the bottom,
    // else at 0.
    const double above = style.alignment & Qt::AlignVCenter ? spare / 2 : style.alignment & Qt::AlignBottom ? spare : 0;
    return contentsRect().topLeft() + QPointF(0, above);
}

void Label::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setPen(isEnabled() ? style.colour : theme::faint);
    const TextBlock lines = block();
    lines.paint(painter, cornerOf(lines));
}

QString Label::linkAt(QPointF at) const
{
    const TextBlock lines = block();
    return lines.linkAt(at - cornerOf(lines));
}

void Label::mousePressEvent(QMouseEvent *event)
{
    pressedLink = event->button() == Qt::LeftButton ? linkAt(event->position()) : QString();
    event->setAccepted(!pressedLink.isEmpty());
}

void Label::mouseReleaseEvent(QMouseEvent *event)
{
    // Forgotten before the signal goes out. A tap counts when press and release meet the same
    // link.
    const QString link = std::exchange(pressedLink, {});
    event->setAccepted(!link.isEmpty());
    if (!link.isEmpty() && link == linkAt(event->position()))
        emit linkActivated(link);
}

QSizeF textSize(const QList<TextRun> &runs, const TextStyle &style, double width)
{
    return wholeSize(runs, style, theme::font(style.size, style.bold), width);
}

QSizeF textSizeWithFont(const QString &text, const QFont &font, double width)
{
    return wholeSize({{.text = text}}, {}, font, width);
}
