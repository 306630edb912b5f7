/*
 * Draws the button from two animated numbers, the opacity of the disc and how far it has become a
 * square. Press and release move the first; a change of the checked state moves the second after a
 * pause. Each step asks for a repaint, in which paintEvent() reads the current values.
 */
#include "app/common/views/KSHCaptureButton.h"

#include "platform/ui/Theme.h"

#include <QPainter>
#include <QTimer>

namespace {

constexpr int side = 68;
constexpr int ringWidth = 6;
constexpr double discSide = 52;
constexpr double squareScale = 0.6;
constexpr int fadeTime = 200;
constexpr int shapeTime = 350;

}

KSHCaptureButton::KSHCaptureButton(QWidget *parent) : Button(parent)
{
    setFixedSize(side, side);
    setCheckable(true);
    // Equal start and end values give currentValue() a number to paint with before any animation
    // has run.
    fade.setStartValue(1.0);
    fade.setEndValue(1.0);
    shape.setStartValue(0.0);
    shape.setEndValue(0.0);
    connect(this, &KSHCaptureButton::pressed, this, [this] { animate(fade, 0, fadeTime); });
    connect(this, &KSHCaptureButton::released, this, [this] { animate(fade, 1, fadeTime); });
    // The shape changes once the disc has come back from under the finger.
    connect(this, &KSHCaptureButton::toggled, this, [this] {
        // isChecked() is read when the pause is over, so two quick toggles both head for the
        // latest state.
        QTimer::singleShot(theme::isAnimated() ? fadeTime : 0, this,
                           [this] { animate(shape, isChecked(), shapeTime); });
    });
    for (QVariantAnimation *animation : {&fade, &shape})
        connect(animation, &QVariantAnimation::valueChanged, this, qOverload<>(&QWidget::update));
}

void KSHCaptureButton::animate(QVariantAnimation &animation, double to, int milliseconds)
{
    // Starts from the value reached so far: a release at opacity 0.4 goes from 0.4 to 1 without a
    // jump.
    const QVariant now = animation.currentValue();
    animation.stop();
    animation.setStartValue(now);
    animation.setEndValue(to);
    animation.setDuration(theme::isAnimated() ? milliseconds : 0);
    animation.start();
}

void KSHCaptureButton::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(theme::white, ringWidth));
    // The pen lies half on each side of the line, so half of ringWidth keeps the ring inside the
    // widget.
    painter.drawEllipse(QRectF(rect()).adjusted(3, 3, -3, -3));

    const double square = shape.currentValue().toDouble();
    // At shape 0 the extent is 52 with corners of 26, a circle; at 1 it is 31.2 with corners of
    // 7.8.
    const double extent = discSide * (1 - square * (1 - squareScale));
    QRectF disc(0, 0, extent, extent);
    disc.moveCenter(QRectF(rect()).center());
    painter.setOpacity(fade.currentValue().toDouble());
    painter.setPen(Qt::NoPen);
    painter.setBrush(isChecked() ? Qt::green : Qt::red);
    painter.drawRoundedRect(disc, extent * (0.5 - square / 4), extent * (0.5 - square / 4));
    theme::paintFocus(painter, *this, side / 2.0);
}
