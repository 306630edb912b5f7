#include "platform/ui/screens/Sheet.h"

#include "platform/ui/Touch.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Window.h"

#include <QPainter>

namespace {

constexpr int duration = 250;
constexpr int dimming = 100;

}

Sheet::Sheet(int height) : content(new Panel({.fill = theme::background}, this)), panelHeight(height)
{
    movement.setEasingCurve(QEasingCurve::OutCubic);
    movement.setDuration(duration);
    connect(&movement, &QVariantAnimation::valueChanged, this, [this](const QVariant &value) {
        out = value.toDouble();
        arrange();
    });
    const auto dismiss = [this] {
        if (isLeaving)
            return;
        emit dismissed();
        leave();
    };
    onTap(this, dismiss);
    onKey(this, Qt::Key_Escape, dismiss);
    onTap(content, [] {});
}

void Sheet::open(QObject *owner)
{
    if (Window *window = Window::key()) {
        window->addOverlay(this, owner);
        slide(1, {});
    }
}

void Sheet::leave(std::function<void()> done)
{
    if (std::exchange(isLeaving, true))
        return;
    // While a choice has yet to take effect, the screen below stays covered.
    (done ? content : this)->setAttribute(Qt::WA_TransparentForMouseEvents);
    slide(0, [=, this] {
        if (isHidden()) // its owner has left meanwhile
            return;
        close();
        if (done)
            done();
    });
}

void Sheet::slide(double to, std::function<void()> done)
{
    movement.stop();
    movement.disconnect(SIGNAL(finished()));
    if (!theme::isAnimated()) {
        out = to;
        arrange();
        if (done)
            done();
        return;
    }
    if (done)
        connect(&movement, &QVariantAnimation::finished, this, done);
    movement.setStartValue(out);
    movement.setEndValue(to);
    movement.start();
}

void Sheet::arrange()
{
    const int tall = std::min(panelHeight, height());
    content->setGeometry(0, height() - qRound(tall * out), width(), tall);
    update();
}

void Sheet::resizeEvent(QResizeEvent *) { arrange(); }

void Sheet::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), QColor(0, 0, 0, int(dimming * out))); }
