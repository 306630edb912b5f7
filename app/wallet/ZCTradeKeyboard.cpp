#include "app/wallet/ZCTradeKeyboard.h"

#include "app/common/utils/ZCAudioTool.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

#include <QTouchEvent>

ZCTradeKeyboard::ZCTradeKeyboard(QWidget *parent) : Panel({.fill = theme::line}, parent)
{
    setAttribute(Qt::WA_AcceptTouchEvents);
    int index = 0;
    const auto addKey = [&](const QString &title, const ButtonLook &look, auto clicked) {
        auto *key = new Button(title, look, this);
        key->setFocusPolicy(Qt::NoFocus);
        connect(key, &Button::pressed, this, [] { ZCAudioTool::initSystemSoundWithName("Tock").play(); });
        connect(key, &Button::clicked, this, clicked);
        place(key, [this, column = index % 3, row = index / 3] {
            return QRectF(width() * (5 + 105 * column) / 320.0, width() * (5 + 51 * row) / 320.0, width() * 100 / 320.0,
                          width() * 46 / 320.0)
                .toRect();
        });
        ++index;
    };
    const auto addDigit = [&](int digit) {
        addKey(QString::number(digit), {.text = theme::title, .fill = theme::white, .size = 22},
               [=, this] { emit numberClicked(digit); });
    };
    constexpr ButtonLook wordLook{.text = theme::title, .fill = theme::background};
    for (int digit = 1; digit <= 9; ++digit)
        addDigit(digit);
    addKey("隐藏", wordLook, &ZCTradeKeyboard::hideClicked);
    addDigit(0);
    addKey("删除", wordLook, &ZCTradeKeyboard::deleteClicked);
}

bool ZCTradeKeyboard::event(QEvent *event)
{
    const auto *touch = dynamic_cast<QTouchEvent *>(event);
    if (!touch || !isEnabled())
        return Panel::event(event);
    if (touch->type() == QEvent::TouchCancel && key)
        std::exchange(key, nullptr)->setDown(false);
    for (const QEventPoint &point : touch->points())
        follow(point);
    return true;
}

// As a mouse only the first finger would be heard. The last one's key counts as soon as the next one comes, so that the
// digits keep their order.
void ZCTradeKeyboard::follow(const QEventPoint &point)
{
    const QPoint at = point.position().toPoint();
    if (point.state() == QEventPoint::Pressed) {
        letGo();
        finger = point.id();
        key = qobject_cast<QAbstractButton *>(childAt(at));
        if (key)
            emit key->pressed();
    }
    if (!key || point.id() != finger)
        return;
    key->setDown(key->geometry().contains(at));
    if (point.state() == QEventPoint::Released)
        letGo();
}

void ZCTradeKeyboard::letGo()
{
    QAbstractButton *last = std::exchange(key, nullptr);
    if (!last || !last->isDown())
        return;
    last->setDown(false);
    emit last->clicked();
}
