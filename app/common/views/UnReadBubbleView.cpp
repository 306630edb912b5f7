/*
 * Draws a round bubble that can be pulled from its place, with a bridge that thins until it tears,
 * and that springs home or hides when let go. At rest it paints inside its own small widget. Once
 * it moves, leaveFrame() lays a Canvas over the whole parent, and draw() paints there instead.
 * Dragging, springing and floating all write the same centre, kept in the parent's coordinates, so
 * a drag stops the other two first.
 */
#include "app/common/views/UnReadBubbleView.h"

#include "platform/ui/Drag.h"
#include "platform/ui/Theme.h"

#include <QPainter>
#include <QPainterPath>

#include <numbers>

namespace {

using std::numbers::pi;

constexpr int springTime = 500;
constexpr double floatRadius = 3;

// Seconds. The float repeats when all three have come around.
constexpr double circlePeriod = 5;
constexpr double widthPeriod = 1;
constexpr double heightPeriod = 1.5;
// The least common multiple of the three: 3 circles, 15 widths and 10 heights, so the loop starts
// again without a jump.
constexpr double floatPeriod = 15;

double length(QPointF way) { return std::hypot(way.x(), way.y()); }

class Canvas : public QWidget
{
public:
    Canvas(QWidget *parent, std::function<void(QPainter &)> paint) : QWidget(parent), draw(std::move(paint))
    {
        // The canvas covers the bubble and its siblings, and would otherwise take their mouse
        // events.
        setAttribute(Qt::WA_TransparentForMouseEvents);
        setGeometry(parent->rect());
        // A child that is added to a visible parent stays hidden until it is shown.
        show();
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        draw(painter);
    }

private:
    std::function<void(QPainter &)> draw;
};

}

UnReadBubbleView::UnReadBubbleView(const Bubble &look, QWidget *parent) : QWidget(parent), bubble(look)
{
    resize(qCeil(bubble.bubbleWidth), qCeil(bubble.bubbleWidth));
    // Milliseconds here and seconds in the end value, so the animated value is simply the time
    // passed.
    floating.setDuration(int(floatPeriod * 1000));
    floating.setStartValue(0.0);
    floating.setEndValue(floatPeriod);
    floating.setLoopCount(-1);
    connect(&floating, &QVariantAnimation::valueChanged, this, [this](const QVariant &seconds) {
        const double now = seconds.toDouble();
        const double turn = 2 * pi * now / circlePeriod;
        centre = home() + floatRadius * QPointF(std::cos(turn), std::sin(turn));
        // Each factor swings between 1 and 1.1 and starts at 1, the size at rest.
        scale = {1.05 - 0.05 * std::cos(2 * pi * now / widthPeriod),
                 1.05 - 0.05 * std::cos(2 * pi * now / heightPeriod)};
        leaveFrame();
    });
    spring.setDuration(springTime);
    // This curve overshoots, so the bubble swings past its home before it settles.
    spring.setEasingCurve(QEasingCurve::OutElastic);
    connect(&spring, &QVariantAnimation::valueChanged, this, [this](const QVariant &at) {
        centre = at.toPointF();
        leaveFrame();
    });
    connect(&spring, &QVariantAnimation::finished, this, &UnReadBubbleView::rest);

    if (!bubble.allowPan)
        return;
    auto *drag = new Drag(this, Drag::Axis::Any);
    connect(drag, &Drag::began, this, [this] {
        // Stopping early does not emit finished, so rest() does not run and the canvas stays for
        // the drag.
        spring.stop();
        floating.stop();
        scale = {1, 1};
        critical = 0;
        bridged = true;
    });
    connect(drag, &Drag::moved, this, [this](QPoint, QPoint at) { dragMe(mapToParent(at)); });
    connect(drag, &Drag::ended, this, &UnReadBubbleView::letGo);
}

QPointF UnReadBubbleView::home() const { return QPointF(pos()) + QPointF(bubble.bubbleWidth, bubble.bubbleWidth) / 2; }

void UnReadBubbleView::dragMe(QPointF finger)
{
    centre = finger;
    if (bridged) {
        const double distance = length(centre - home());
        // With a width of 40, a viscosity of 10 and a limit of 5, a pull of 100 leaves a radius of
        // 10 and holds; at 150 the radius is 5 and the bridge tears. It stays torn until the next
        // drag, and critical keeps the last distance at which it held.
        restRadius = bubble.bubbleWidth / 2 - distance / bubble.viscosity;
        bridged = restRadius > bubble.breakViscosity;
        if (bridged)
            critical = distance;
    }
    leaveFrame();
}

void UnReadBubbleView::letGo()
{
    // A torn bubble that is brought back within the critical distance still goes home; farther out
    // it hides.
    if (!bridged && length(centre - home()) > critical)
        hide();
    else
        springHome();
}

void UnReadBubbleView::springHome()
{
    bridged = false;
    if (!theme::isAnimated())
        return rest();
    spring.setStartValue(centre);
    spring.setEndValue(home());
    spring.start();
}

void UnReadBubbleView::rest()
{
    // The canvas has to go before the bubble can paint itself again, as paintEvent() draws nothing
    // while there is one.
    delete canvas;
    update();
    if (bubble.showGameCenterAnimation && theme::isAnimated())
        floating.start();
}

void UnReadBubbleView::showEvent(QShowEvent *) { rest(); }

void UnReadBubbleView::hideEvent(QHideEvent *)
{
    spring.stop();
    floating.stop();
    bridged = false;
    scale = {1, 1};
    delete canvas;
}

void UnReadBubbleView::leaveFrame()
{
    if (!canvas) {
        canvas = new Canvas(parentWidget(), [this](QPainter &painter) { draw(painter); });
        // Clears the bubble's own widget, or a second bubble would stay behind at home.
        update();
    }
    canvas->update();
}

void UnReadBubbleView::paintEvent(QPaintEvent *)
{
    if (canvas)
        return;
    // Taken anew at each paint, so the bubble follows when its widget has been moved.
    centre = home();
    QPainter painter(this);
    // draw() works in the parent's coordinates, so the origin is shifted to match.
    painter.translate(-pos());
    draw(painter);
}

void UnReadBubbleView::draw(QPainter &painter) const
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(bubble.bubbleColor);
    if (bridged) {
        painter.drawEllipse(home(), restRadius, restRadius);
        painter.drawPath(cutePath());
    }
    const double radius = bubble.bubbleWidth / 2;
    painter.drawEllipse(centre, radius * scale.width(), radius * scale.height());
    painter.setPen(theme::white);
    painter.setFont(theme::font(int(radius)));
    painter.drawText(QRectF(centre - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)), Qt::AlignCenter,
                     bubble.bubbleLabel);
}

// The bridge: its two sides are drawn in towards its middle.
QPainterPath UnReadBubbleView::cutePath() const
{
    const QPointF back = home();
    const QPointF way = centre - back;
    const double distance = length(way);
    // Without a distance there is no direction, and the next line would divide by zero.
    if (distance == 0)
        return {};
    // A unit vector at right angles to the pull: a way of (30, 40) is 50 long and gives (-0.8,
    // 0.6).
    const QPointF across = QPointF(-way.y(), way.x()) / distance;
    const QPointF backSide = across * restRadius;
    const QPointF frontSide = across * bubble.bubbleWidth / 2;
    QPainterPath path(back + backSide);
    // The control point lies halfway along but only restRadius out, which draws the side in.
    // Filling closes the path at the resting circle.
    path.quadTo(back + backSide + way / 2, centre + frontSide);
    path.lineTo(centre - frontSide);
    path.quadTo(back - backSide + way / 2, back - backSide);
    return path;
}
