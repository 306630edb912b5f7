/*
 * Fades a widget in or out by animating a temporary opacity effect on it. Both directions share
 * one helper, which sets up the effect and runs a closing step at the end, or at once when
 * animation is off.
 */
#include "app/common/utils/VUDAnimationHelper.h"

#include "platform/ui/Theme.h"

#include <QGraphicsOpacityEffect>
#include <QPropertyAnimation>
#include <QWidget>

namespace VUDAnimationHelper {
namespace {

void fade(QWidget *view, double to, int milliseconds, const std::function<void()> &done)
{
    if (!theme::isAnimated())
        return done();
    const auto *running = qobject_cast<QGraphicsOpacityEffect *>(view->graphicsEffect());
    auto *effect = new QGraphicsOpacityEffect(view);
    // A fade that interrupts another goes on from the opacity reached so far, say 0.4; otherwise
    // it starts at the opposite end.
    effect->setOpacity(running ? running->opacity() : 1 - to);
    // This deletes the previous effect and with it the animation it owns, so the closing step of
    // an interrupted fade does not run.
    view->setGraphicsEffect(effect);
    auto *animation = new QPropertyAnimation(effect, "opacity", effect);
    animation->setDuration(milliseconds);
    animation->setEasingCurve(QEasingCurve::InOutQuad);
    animation->setEndValue(to);
    // Queued, because the closing step may delete the effect, which owns the animation that is
    // still emitting.
    QObject::connect(animation, &QPropertyAnimation::finished, effect, done, Qt::QueuedConnection);
    animation->start();
}

}

void fadeIn(QWidget *view, int milliseconds)
{
    fade(view, 1, milliseconds, [view] { view->setGraphicsEffect(nullptr); }); // views draw faster without
}

void fadeOut(QWidget *view, int milliseconds)
{
    view->setAttribute(Qt::WA_TransparentForMouseEvents);
    fade(view, 0, milliseconds, [view] {
        view->hide();
        view->deleteLater();
    });
}

}
