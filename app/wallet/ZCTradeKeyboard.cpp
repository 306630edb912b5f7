#include "app/wallet/ZCTradeKeyboard.h"

#include "app/common/utils/ZCAudioTool.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

ZCTradeKeyboard::ZCTradeKeyboard(QWidget *parent) : Panel({.fill = theme::line}, parent)
{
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
