/*
 * Draws a ring of buttons around a centre button and turns it with the finger. Drag feeds
 * positions and the final velocity to motion, which works out the angles; turning animates from
 * one angle to the next, and showAngle stores what is seen and places the items. After the finger
 * leaves, runOn takes one step of motion per animation, and each finished animation calls it again
 * until motion stops playing. The last turn then settles the ring.
 */
#include "app/home/ADRotateView.h"

#include "platform/ui/Drag.h"
#include "platform/ui/pictures/Pictures.h"

#include <QPainter>

#include <numbers>

namespace {

constexpr int settling = 250;      // milliseconds from where a turn ends to the items' places
constexpr double frame = 1 / 60.0; // seconds

// Of the menu's width, as the design has them
constexpr double itemWidth = 64 / 280.0;
constexpr double itemHeight = 68 / 280.0;
constexpr double itemPicture = 44 / 280.0;

}

ADItem::ADItem(const QString &title, const QString &name, QWidget *parent)
    : Button(title, {.size = theme::detail}, parent), picture(name)
{
}

void ADItem::paintEvent(QPaintEvent *)
{
    // The picture keeps its share of the item, 44 of 64: an item 64 wide has a picture of 44, one
    // 128 wide a picture of 88.
    const int side = qRound(itemPicture / itemWidth * width());
    QPainter painter(this);
    painter.drawPixmap((width() - side) / 2, 2, pictures::named(picture, {side, side}));
    painter.setPen(theme::title);
    painter.drawText(rect().adjusted(0, side + 4, 0, 0), Qt::AlignHCenter | Qt::AlignTop, text());
    theme::paintFocus(painter, *this, theme::radius);
}

// An item that spins on while the finger is down is still the one that was meant.
bool ADItem::hitButton(const QPoint &at) const
{
    // While pressed, the item also counts points up to two widths beyond each edge: 128 points for
    // one that is 64 wide. Otherwise only its own area counts.
    const int reach = isDown() ? 2 * width() : 0;
    return rect().adjusted(-reach, -reach, reach, reach).contains(at);
}

ADRotateView::ADRotateView(const QList<Item> &items, const QString &centrePicture, QWidget *parent)
    : QWidget(parent), centre(new Button(this)), motion(int(items.size()))
{
    centre->setPicture(centrePicture);
    // The items have the numbers from 0, so with six of them the centre reports 6. The size is
    // read at the click, when the array is filled.
    connect(centre, &Button::clicked, this, [this] { emit didSelectedItem(int(btnArray.size())); });
    for (int index = 0; index < items.size(); ++index) {
        auto *item = new ADItem(items[index].title, items[index].picture, this);
        connect(item, &ADItem::clicked, this, [=, this] { emit didSelectedItem(index); });
        btnArray.append(item);
    }
    connect(&turning, &QVariantAnimation::valueChanged, this, [this](const QVariant &angle) {
        if (isTurning()) // it also reports while it is being set up
            showAngle(angle.toDouble());
    });
    // The end angle is shown without the check above, then runOn takes the next step, or does
    // nothing once motion has come to rest.
    connect(&turning, &QVariantAnimation::finished, this, [this] {
        showAngle(motion.startAngle());
        runOn();
    });
    followFinger();
}

void ADRotateView::followFinger()
{
    auto *drag = new Drag(this, Drag::Axis::Any);
    connect(drag, &Drag::began, this, [this](QPoint at) {
        // Stopping a turn midway does not emit finished, so runOn does not go on under the finger.
        // The drag starts from the angle that is seen, not from the one the turn was heading for.
        turning.stop();
        motion.begin(fromCentre(at), shownAngle);
        touchTime.start();
    });
    connect(drag, &Drag::moved, this, [this](QPoint, QPoint at) {
        motion.move(fromCentre(at));
        showAngle(motion.startAngle());
    });
    // A mouse may report every millisecond, so its last move is taken to be what it covers in a frame.
    connect(drag, &Drag::ended, this, [this](QPointF velocity) {
        // The velocity is per second, and one frame is a sixtieth of it: 600 points per second
        // become a last move of 10 points.
        motion.end(touchTime.elapsed() / 1000.0, velocity * frame);
        if (motion.isPlaying())
            runOn();
        else
            turnTo(motion.startAngle(), settling, QEasingCurve::OutCubic);
    });
}

void ADRotateView::runOn()
{
    // The settling turn ends in finished as well; this check ends the chain there.
    if (!motion.isPlaying())
        return;
    motion.step();
    // Steps that are still playing run evenly for one tick, so that they join without a jerk. The
    // step that ends the play gets the longer, slowing curve.
    if (motion.isPlaying())
        turnTo(motion.startAngle(), int(RotateMotion::tick * 1000), QEasingCurve::Linear);
    else
        turnTo(motion.startAngle(), settling, QEasingCurve::OutCubic);
}

void ADRotateView::turnTo(double angle, int milliseconds, QEasingCurve::Type curve)
{
    turning.setStartValue(shownAngle);
    turning.setEndValue(angle);
    turning.setEasingCurve(curve);
    turning.setDuration(theme::isAnimated() ? milliseconds : 0);
    turning.start();
}

void ADRotateView::showAngle(double angle)
{
    shownAngle = angle;
    layoutBtn();
}

QPointF ADRotateView::fromCentre(QPoint at) const { return at - QPointF(width(), height()) / 2; }

void ADRotateView::resizeEvent(QResizeEvent *)
{
    centre->resize(size() / 3);
    centre->move(rect().center() - centre->rect().center());
    for (ADItem *item : btnArray)
        item->resize(qRound(width() * itemWidth), qRound(width() * itemHeight));
    layoutBtn();
}

void ADRotateView::layoutBtn()
{
    // A view 200 high has an orbit of 60 points. Six items lie 60 degrees apart, and at angle 0
    // the first sits at minus 15. As y grows downwards, larger angles go clockwise.
    const double orbit = height() / 4.0 + 10;
    const double place = 2 * std::numbers::pi / double(btnArray.size());
    double angle = shownAngle - place / 4;
    for (ADItem *item : btnArray) {
        const QPointF middle = QPointF(width(), height()) / 2 + orbit * QPointF(std::cos(angle), std::sin(angle));
        item->move((middle - QPointF(item->width(), item->height()) / 2).toPoint());
        angle += place;
    }
}
