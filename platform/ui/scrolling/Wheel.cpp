#include "platform/ui/scrolling/Wheel.h"

#include "platform/ui/FocusRing.h"
#include "platform/ui/Theme.h"

#include <QPainter>

Wheel::Wheel(const QStringList &texts, QWidget *parent)
    : Scroller(Qt::Vertical, parent), rows(texts), ring(new FocusRing(this))
{
    setFocusPolicy(Qt::TabFocus);
    setMarkShown(false);
    kinetic.rest = [](double end) { return std::round(end / rowHeight) * rowHeight; };
}

void Wheel::select(int row, bool animated)
{
    // The first and the last row can both stand in the middle.
    setContentLength((int(rows.size()) - 1) * rowHeight + height());
    scrollToOffset(row * rowHeight, animated);
}

bool Wheel::scrollByKey(int key)
{
    const int way = key == Qt::Key_Up ? -1 : key == Qt::Key_Down ? 1 : 0;
    if (way != 0)
        select(std::clamp(current + way, 0, int(rows.size()) - 1));
    return way != 0;
}

void Wheel::arrange()
{
    current = qBound(0, (offset() + rowHeight / 2) / rowHeight, int(rows.size()) - 1);
    update();
}

void Wheel::resizeEvent(QResizeEvent *)
{
    ring->setGeometry(4, (height() - rowHeight) / 2, width() - 8, rowHeight);
    select(current);
}

void Wheel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    const int middle = (height() - rowHeight) / 2;
    for (int row = 0; row < rows.size(); ++row) {
        const int y = middle + row * rowHeight - offset();
        if (y + rowHeight < 0 || y > height())
            continue;
        // Rows fade towards the wheel's edges.
        const double away = std::abs(y - middle) / double(std::max(1, middle + rowHeight));
        painter.setOpacity(std::max(0.15, 1 - 1.1 * away));
        painter.setFont(theme::font(row == selected() ? 17 : theme::body));
        painter.setPen(theme::title);
        painter.drawText(QRect(4, y, width() - 8, rowHeight), Qt::AlignCenter,
                         painter.fontMetrics().elidedText(rows[row], Qt::ElideRight, width() - 8));
    }
}
