/*
 * Paints a filled and perhaps framed rectangle behind other views, with separator lines at its
 * edges laid over it last.
 */
#include "platform/ui/controls/Panel.h"

#include <QPainter>

Panel::Panel(const PanelLook &wanted, QWidget *parent) : QWidget(parent), look(wanted) {}

void Panel::setLook(const PanelLook &wanted)
{
    look = wanted;
    update();
}

void Panel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    // A panel one point thin is itself the line: its fill gives the colour, and frame and radius
    // are passed over.
    if (width() == 1 || height() == 1)
        return theme::paintLine(painter, rect(), look.fill);
    painter.setRenderHint(QPainter::Antialiasing, look.radius > 0);
    const bool framed = look.border.alpha() > 0;
    // A stroke is centred on its path, so half a point inwards keeps it within the widget.
    const double inset = framed ? 0.5 : 0;
    painter.setBrush(look.fill);
    painter.setPen(framed ? QPen(look.border) : QPen(Qt::NoPen));
    painter.drawRoundedRect(QRectF(rect()).adjusted(inset, inset, -inset, -inset), look.radius, look.radius);
    if (look.lineAbove)
        theme::paintLine(painter, {0, 0, width(), 1});
    if (look.lineBelow)
        theme::paintLine(painter, {0, height() - 1, width(), 1});
}
