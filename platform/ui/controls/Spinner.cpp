/*
 * Draws a ring of spokes that fade from one to the next, and turns it one spoke further with each
 * tick of a timer that runs between the show and hide events.
 */
#include "platform/ui/controls/Spinner.h"

#include <QPainter>

namespace {

constexpr int spokes = 12;
// 1000 / 12 gives 83 milliseconds, so a full turn takes about a second.
constexpr int interval = 1000 / spokes;

}

Spinner::Spinner(const QColor &spokeColour, QWidget *parent) : QWidget(parent), colour(spokeColour) {}

void Spinner::paintEvent(QPaintEvent *)
{
    const double radius = std::min(width(), height()) / 2.0;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(QRectF(rect()).center());
    painter.rotate(360.0 / spokes * turn);
    for (int spoke = 0; spoke < spokes; ++spoke) {
        QColor faded = colour;
        // The first spoke has an alpha of 0.25 and the last 0.25 + 0.75 * 11 / 12, about 0.94; the
        // brightest thus leads the turn.
        faded.setAlphaF(float(0.25 + 0.75 * spoke / spokes));
        painter.setPen(QPen(faded, radius * 0.16, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(QPointF(0, -radius * 0.5), QPointF(0, -radius * 0.9));
        painter.rotate(360.0 / spokes);
    }
}

void Spinner::showEvent(QShowEvent *) { timer.start(interval, this); }

void Spinner::hideEvent(QHideEvent *) { timer.stop(); }

void Spinner::timerEvent(QTimerEvent *)
{
    turn = (turn + 1) % spokes;
    update();
}
