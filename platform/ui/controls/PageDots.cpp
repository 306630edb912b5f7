/*
 * Draws one centred row of dots from a page count and a current page; a current page outside the
 * count leaves all dots in the other colour.
 */
#include "platform/ui/controls/PageDots.h"

#include <QPainter>

namespace {

constexpr int dot = 7;
constexpr int step = 15;

}

void PageDots::setCount(int pages)
{
    count = pages;
    update();
}

void PageDots::setCurrent(int page)
{
    current = page;
    update();
}

void PageDots::setColours(const QColor &now, const QColor &others)
{
    currentColour = now;
    otherColour = others;
    update();
}

void PageDots::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    // Three dots in a width of 100 take 2 * 15 + 7 = 37, so the first starts at 31.5.
    const double left = (width() - (count - 1) * step - dot) / 2.0;
    for (int page = 0; page < count; ++page) {
        painter.setBrush(page == current ? currentColour : otherColour);
        painter.drawEllipse(QRectF(left + page * step, (height() - dot) / 2.0, dot, dot));
    }
}
