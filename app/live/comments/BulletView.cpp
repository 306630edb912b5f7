#include "app/live/comments/BulletView.h"

#include "platform/ui/Theme.h"

#include <QPainter>

namespace {

constexpr int margin = 5;

QFont bulletFont() { return theme::font(14); }

}

BulletView::BulletView(const QString &content) : content(content)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    resize(QFontMetrics(bulletFont()).size(Qt::TextSingleLine, content).width() + 2 * margin, 25);
}

void BulletView::startAnimation()
{
    flight.setStartValue(x());
    flight.setEndValue(-width());
    flight.setDuration(5000);
    connect(&flight, &QVariantAnimation::valueChanged, this, [this, start = x()](const QVariant &left) {
        move(left.toInt(), y());
        if (start - x() >= width() + lead && !std::exchange(hasEntered, true))
            report(Move::entered);
    });
    connect(&flight, &QVariantAnimation::finished, this, &BulletView::stopAnimation);
    show();
    report(Move::started);
    flight.start();
}

void BulletView::stopAnimation()
{
    flight.disconnect(this);
    flight.stop();
    hide();
    deleteLater();
    report(Move::ended);
}

bool BulletView::leavesRoomFor(const BulletView &next) const
{
    // Both fly from the start to beyond the left edge in the same time. When the end of this one is there, the head of
    // the next one must not be.
    const double start = flight.startValue().toInt(), end = x() + width();
    return end <= start - lead && end / (start + width()) <= start / (start + next.width());
}

void BulletView::report(Move move)
{
    if (moveBlock)
        moveBlock(move);
}

// Drawn once, for the three hundred steps of its flight. A light edge keeps black letters readable on a dark picture.
void BulletView::paintEvent(QPaintEvent *)
{
    if (drawn.isNull()) {
        drawn = QPixmap(size() * devicePixelRatioF());
        drawn.setDevicePixelRatio(devicePixelRatioF());
        drawn.fill(Qt::transparent);
        QPainter painter(&drawn);
        painter.setFont(bulletFont());
        for (const QPoint shift : {QPoint(-1, 0), {1, 0}, {0, -1}, {0, 1}, {0, 0}}) {
            painter.setPen(shift.isNull() ? Qt::black : Qt::white);
            painter.drawText(rect().translated(shift), Qt::AlignCenter | Qt::TextSingleLine, content);
        }
    }
    QPainter(this).drawPixmap(0, 0, drawn);
}
