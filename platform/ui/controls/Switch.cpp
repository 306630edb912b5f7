/*
 * Paints a checkable button as a track with a knob; the base class keeps the state, flips it on a
 * click and emits toggled().
 */
#include "platform/ui/controls/Switch.h"

#include "platform/ui/Theme.h"

#include <QPainter>

Switch::Switch(QWidget *parent) : Button(parent)
{
    setCheckable(true);
    resize(sizeHint());
}

void Switch::paintEvent(QPaintEvent *)
{
    // The track keeps its hinted size in the middle of a larger widget.
    QRectF track({}, sizeHint());
    track.moveCenter(QRectF(rect()).center());
    const double side = track.height() - 4;
    // In a track of 50 by 30 the knob is 26 wide and starts at 2 when off, at 50 - 26 - 2 = 22
    // when on.
    const QRectF knob(isChecked() ? track.right() - side - 2 : track.left() + 2, track.top() + 2, side, side);

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setOpacity(isEnabled() ? 1 : 0.5);
    painter.setPen(Qt::NoPen);
    const QColor ground = isChecked() ? theme::accent : QColor(0xd8, 0xd8, 0xd8);
    painter.setBrush(isDown() ? theme::pressed(ground) : ground);
    painter.drawRoundedRect(track, track.height() / 2, track.height() / 2);
    painter.setBrush(theme::white);
    painter.drawEllipse(knob);
    theme::paintFocus(painter, *this, height() / 2.0);
}
