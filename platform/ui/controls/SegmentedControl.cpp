/*
 * Lays out a row of see-through buttons over a ground that the control paints itself. A click goes
 * through select(), which recolours the texts and asks for a repaint, and then out as changed(); a
 * call of select() from outside emits nothing. At least one item is needed, as painting reads the
 * geometry of the current button.
 */
#include "platform/ui/controls/SegmentedControl.h"

#include "platform/ui/controls/Button.h"

#include <QPainter>
#include <QPainterPath>

SegmentedControl::SegmentedControl(const QStringList &items, QWidget *parent) : QWidget(parent)
{
    for (int item = 0; item < items.size(); ++item) {
        auto *button = new Button(items[item], {}, this);
        connect(button, &Button::clicked, this, [=, this] {
            if (item == current)
                return;
            select(item);
            emit changed(item);
        });
        buttons.append(button);
    }
    select(0);
}

void SegmentedControl::select(int item)
{
    current = item;
    for (int index = 0; index < buttons.size(); ++index)
        buttons[index]->setLook(
            {.text = index == current ? theme::white : theme::accent, .fill = theme::clear, .size = 14});
    update();
}

void SegmentedControl::resizeEvent(QResizeEvent *)
{
    const int count = int(buttons.size());
    for (int index = 0; index < count; ++index) {
        // Both edges are rounded from the full width, so no gap is left: 100 for three items gives
        // 33, 33 and 34.
        const int left = width() * index / count;
        buttons[index]->setGeometry(left, 0, width() * (index + 1) / count - left, height());
    }
}

void SegmentedControl::paintEvent(QPaintEvent *)
{
    QPainterPath frame;
    frame.addRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    QPainterPath chosen;
    chosen.addRect(buttons[current]->geometry());
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(frame, theme::white);
    // The overlap with the frame rounds the outer corners of a first or last item and leaves inner
    // edges straight.
    painter.fillPath(frame & chosen, theme::accent);
    painter.setPen(theme::accent);
    painter.drawPath(frame);
    for (int index = 1; index < buttons.size(); ++index)
        theme::paintLine(painter, {buttons[index]->x(), 0, 1, height()}, theme::accent);
}
