#include "platform/ui/Label.h"

#include <QPainter>

#include <cmath>

namespace {

constexpr double endless = 1e6;
constexpr QChar ellipsis(0x2026);

/// Breaks the text into lines of a width; answers how many there are room for, at least one.
int breakLines(QTextLayout &layout, double width, double height, int limit, Qt::Alignment alignment = Qt::AlignLeft)
{
    QTextOption option(alignment);
    option.setWrapMode(limit == 1 ? QTextOption::NoWrap : QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    double y = 0;
    int fitting = 0;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width);
        line.setPosition({0, y});
        y += line.height();
        if ((limit == 0 || fitting < limit) && (fitting == 0 || y <= height + 1))
            ++fitting;
    }
    layout.endLayout();
    return fitting;
}

QString withLineSeparators(QString text) { return text.replace('\n', QChar::LineSeparator); }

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

void Label::setRuns(const QList<TextRun> &runs)
{
    QString whole;
    formats.clear();
    for (const TextRun &run : runs) {
        QTextCharFormat format;
        if (run.colour.isValid())
            format.setForeground(run.colour);
        if (run.size > 0 || run.bold)
            format.setFont(theme::font(run.size > 0 ? run.size : style.size, run.bold || style.bold));
        if (!format.isEmpty())
            formats.append({int(whole.size()), int(run.text.size()), format});
        whole += run.text;
    }
    QLabel::setText(whole);
    update();
}

int Label::heightForWidth(int width) const
{
    return int(std::ceil(textSizeWithFont(text(), font(), style.lines == 1 ? 0 : width).height()));
}

QSize Label::sizeHint() const
{
    const QSizeF size = textSizeWithFont(text(), font());
    return {int(std::ceil(size.width())), int(std::ceil(size.height()))};
}

void Label::paintEvent(QPaintEvent *)
{
    const QRectF area = contentsRect();
    QTextLayout layout(withLineSeparators(text()), font(), this);
    layout.setFormats(formats);
    const int fitting = breakLines(layout, area.width(), area.height(), style.lines, style.alignment);
    if (layout.lineCount() == 0)
        return;

    const QTextLine last = layout.lineAt(fitting - 1);
    const double height = last.y() + last.height();
    double y = area.top();
    if (style.alignment & Qt::AlignVCenter)
        y += (area.height() - height) / 2;
    else if (style.alignment & Qt::AlignBottom)
        y += area.height() - height;

    QPainter painter(this);
    painter.setPen(isEnabled() ? style.colour : theme::faint);
    for (int index = 0; index + 1 < fitting; ++index)
        layout.lineAt(index).draw(&painter, {area.left(), y});
    if (layout.lineCount() == fitting && last.naturalTextWidth() <= area.width() + 0.5)
        last.draw(&painter, {area.left(), y});
    else
        paintShortened(painter, layout.text().mid(last.textStart()),
                       {area.left(), y + last.y(), area.width(), last.height()});
}

/// The last line that fits stands for all that is left of the text.
void Label::paintShortened(QPainter &painter, QString rest, const QRectF &place) const
{
    rest.replace(QChar::LineSeparator, ' ');
    QString shown = QFontMetricsF(font(), this).elidedText(rest, Qt::ElideRight, place.width());
    if (!shown.endsWith(ellipsis))
        shown += ellipsis;
    painter.drawText(place, int(style.alignment & Qt::AlignHorizontal_Mask) | Qt::TextSingleLine | Qt::TextDontClip,
                     shown);
}

QSizeF textSizeWithFont(const QString &text, const QFont &font, double width)
{
    QTextLayout layout(withLineSeparators(text), font);
    breakLines(layout, width > 0 ? width : endless, endless, width > 0 ? 0 : 1);
    double widest = 0;
    double height = 0;
    for (int index = 0; index < layout.lineCount(); ++index) {
        widest = std::max(widest, layout.lineAt(index).naturalTextWidth());
        height += layout.lineAt(index).height();
    }
    return {widest, height};
}
