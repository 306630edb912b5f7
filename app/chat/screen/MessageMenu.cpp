#include "app/chat/screen/MessageMenu.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

#include <QKeyEvent>
#include <QPainter>

namespace {

constexpr QSize itemSize(58, 36);
constexpr int tipSide = 7;
constexpr int radius = 7;
constexpr QColor dark(0x33, 0x33, 0x33);

}

MessageMenu *MessageMenu::show(const QList<Item> &items, const QWidget &bubble, const QWidget &within, QObject *owner)
{
    const QRect room = placeOnPhone(within), whole = placeOnPhone(bubble), seen = whole & room;
    auto *menu = new MessageMenu(items, seen.isEmpty() ? whole : seen, room);
    Window::key()->addOverlay(menu, owner);
    connect(Window::key(), &Window::resized, menu, &QWidget::close);
    return menu;
}

MessageMenu::MessageMenu(const QList<Item> &items, QRect target, QRect room)
    : strip(0, 0, itemSize.width() * int(items.size()), itemSize.height())
{
    // Above the bubble, else below it, else on it.
    const int needed = strip.height() + tipSide + 2;
    const bool isBelow = target.top() - needed < room.top() && target.bottom() + needed <= room.bottom();
    const int pointsAt = isBelow              ? target.bottom() + 1
        : target.top() - needed >= room.top() ? target.top() - 1
                                              : target.center().y();
    const int base = pointsAt + (isBelow ? tipSide : -tipSide), x = target.center().x();
    strip.moveTo(std::clamp(x - strip.width() / 2, theme::gap, room.right() - theme::gap - strip.width()),
                 isBelow ? base : base - strip.height());
    tip << QPoint(x - tipSide, base) << QPoint(x, pointsAt) << QPoint(x + tipSide, base);

    QRect frame(strip.topLeft(), itemSize);
    for (const Item &item : items) {
        auto *button = new Button(item.title, {.fill = theme::clear, .size = 14, .radius = radius}, this);
        button->setGeometry(frame);
        frame.translate(itemSize.width(), 0);
        connect(button, &Button::clicked, this, [this, chosen = item.chosen] {
            close();
            chosen();
        });
    }
}

void MessageMenu::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Menu) // which has just opened it
        close();
}

void MessageMenu::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(dark);
    painter.drawRoundedRect(strip, radius, radius);
    painter.drawPolygon(tip);
    for (int x = strip.left() + itemSize.width(); x < strip.right(); x += itemSize.width())
        theme::paintLine(painter, {x, strip.top() + 9, 1, strip.height() - 18}, theme::text);
}
