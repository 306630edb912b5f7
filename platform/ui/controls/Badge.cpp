/*
 * Paints a count in white on a red pill. setCount() stores the number, fits the width to it and
 * hides the badge at zero or below.
 */
#include "platform/ui/controls/Badge.h"

#include "platform/ui/Theme.h"

#include <QPainter>

namespace {

constexpr int tall = 18;

}

Badge::Badge(QWidget *parent) : QWidget(parent)
{
    setFont(theme::font(theme::small));
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
}

void Badge::setCount(int count)
{
    // Read before resize(), which keeps the top left corner and would shift the middle.
    const QPoint centre = geometry().center();
    number = count;
    // Never narrower than tall, so a short number stands in a circle.
    resize(std::max(tall, fontMetrics().horizontalAdvance(QString::number(number)) + 10), tall);
    moveCentre(centre);
    setVisible(number > 0);
    update();
}

void Badge::moveCentre(QPoint at)
{
    QRect frame = geometry();
    frame.moveCenter(at);
    setGeometry(frame);
}

void Badge::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(theme::danger);
    painter.drawRoundedRect(rect(), tall / 2.0, tall / 2.0);
    painter.setPen(theme::white);
    painter.drawText(rect(), Qt::AlignCenter, QString::number(number));
}
