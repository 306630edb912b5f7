#include "platform/ui/screens/Slide.h"

#include "platform/ui/Theme.h"
#include "platform/ui/screens/Keyboard.h"
#include "platform/ui/screens/Window.h"

#include <QLinearGradient>
#include <QPainter>
#include <QPointer>

namespace {

constexpr int duration = 300;
constexpr int shadowWidth = 8;

void paintShadow(QPainter &painter, int x, int height)
{
    QLinearGradient shadow(x - shadowWidth, 0, x, 0);
    shadow.setColorAt(0, QColor(0, 0, 0, 0));
    shadow.setColorAt(1, QColor(0, 0, 0, 40));
    painter.fillRect(x - shadowWidth, 0, shadowWidth, height, shadow);
}

bool changing = false;
QList<std::function<void()>> postponed;

void make(const QWidget &stage, const std::function<void()> &change)
{
    const QPointer window = qobject_cast<Window *>(stage.window()); // the change may delete the stage
    changing = true;
    change();
    changing = false;
    if (window)
        window->keyboard().settle();
}

}

void Slide::play(QWidget &stage, Way way, bool animated, const std::function<void()> &change,
                 std::function<void()> done)
{
    if (changing) {
        postponed.append([=, stage = QPointer(&stage)] {
            if (stage)
                play(*stage, way, animated, change, done);
        });
        return;
    }
    playNow(stage, way, animated, change, std::move(done));
    while (!postponed.isEmpty())
        postponed.takeFirst()();
}

void Slide::playNow(QWidget &stage, Way way, bool animated, const std::function<void()> &change,
                    std::function<void()> done)
{
    if (auto *running = stage.findChild<Slide *>({}, Qt::FindDirectChildrenOnly))
        running->finish();
    if (!animated || !theme::isAnimated() || !stage.isVisible()) {
        make(stage, change);
        if (done)
            done();
        return;
    }
    const QPixmap before = stage.grab();
    make(stage, change);
    const QPixmap after = stage.grab();
    (new Slide(stage, way, before, after))->settle(1, std::move(done));
}

void Slide::renew(QWidget &screen)
{
    for (QWidget *stage = screen.parentWidget(); stage && screen.isVisible(); stage = stage->parentWidget()) {
        auto *running = stage->findChild<Slide *>({}, Qt::FindDirectChildrenOnly);
        if (!running || (running->way != Way::Push && running->way != Way::Rise))
            continue;
        running->hide();
        running->after = stage->grab();
        running->show();
    }
}

Slide::Slide(QWidget &stage, Way direction, const QPixmap &from, const QPixmap &to)
    : QWidget(&stage), way(direction), before(from), after(to)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    setGeometry(stage.rect());
    show();
    raise();
    movement.setEasingCurve(QEasingCurve::OutCubic);
    connect(&movement, &QVariantAnimation::valueChanged, this, [this](const QVariant &at) { advance(at.toDouble()); });
    connect(&movement, &QVariantAnimation::finished, this, &Slide::finish);
}

void Slide::advance(double to)
{
    progress = to;
    update();
}

void Slide::settle(double target, std::function<void()> then)
{
    done = std::move(then);
    movement.setStartValue(progress);
    movement.setEndValue(target);
    movement.setDuration(std::max(1, int(duration * std::abs(target - progress))));
    movement.start();
}

void Slide::finish()
{
    movement.stop();
    setParent(nullptr);
    deleteLater();
    if (const auto then = std::exchange(done, {}))
        then();
}

void Slide::paintEvent(QPaintEvent *)
{
    const bool forth = way == Way::Push || way == Way::Rise;
    const double covered = forth ? progress : 1 - progress; // how far the upper screen lies over the lower
    const QPixmap &lower = forth ? before : after;
    const QPixmap &upper = forth ? after : before;

    QPainter painter(this);
    if (way == Way::Rise || way == Way::Sink) {
        painter.drawPixmap(0, 0, lower);
        painter.drawPixmap(0, qRound(height() * (1 - covered)), upper);
        return;
    }
    const int x = qRound(width() * (1 - covered));
    painter.drawPixmap(qRound(-width() / 3.0 * covered), 0, lower);
    paintShadow(painter, x, height());
    painter.drawPixmap(x, 0, upper);
}
