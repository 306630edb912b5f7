#include "platform/ui/Label.h"

#include <QPainter>
#include <QTextLayout>

#include <cmath>

namespace {

constexpr double endless = 1e6;
constexpr QChar ellipsis(0x2026);

/// Breaks the text into lines of a width; answers how many there are room for, at least one.
int breakLines(QTextLayout &layout, double width, double height, int limit)
{
    QTextOption option;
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
    const int fitting = breakLines(layout, area.width(), area.height(), style.lines);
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
    const QFontMetricsF metrics(font(), this);
    for (int index = 0; index < fitting; ++index) {
        const QTextLine line = layout.lineAt(index);
        const bool more = index == fitting - 1 && layout.lineCount() > fitting;
        const bool wide = line.naturalTextWidth() > area.width() + 0.5;
        QString shown = layout.text().mid(line.textStart(), more ? -1 : line.textLength());
        shown.replace(QChar::LineSeparator, ' ');
        if (more || wide)
            shown = metrics.elidedText(shown, Qt::ElideRight, area.width());
        if (more && !shown.endsWith(ellipsis))
            shown += ellipsis;
        painter.drawText(QRectF(area.left(), y + line.y(), area.width(), line.height()),
                         int(style.alignment & Qt::AlignHorizontal_Mask) | Qt::TextSingleLine | Qt::TextDontClip, shown);
    }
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
