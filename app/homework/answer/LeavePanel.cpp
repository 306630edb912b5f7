/*
 * Draws a half-dark ground with a card in its middle that offers two answers. Both buttons come
 * from one helper, which closes the panel and then emits the signal that belongs to the button.
 */
#include "app/homework/answer/LeavePanel.h"

#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr QSize extent(240, 160);
constexpr int buttonHeight = 44;
constexpr TextStyle message{.size = theme::detail, .colour = theme::text, .alignment = Qt::AlignCenter};
constexpr ButtonLook buttonLook{.text = theme::text, .fill = theme::clear, .size = 14};

}

LeavePanel::LeavePanel() : Panel({.fill = {0, 0, 0, 128}}, nullptr)
{
    auto *card = new Panel({.radius = theme::radius}, this);
    place(card, [this] {
        QRect frame({}, extent);
        frame.moveCenter(rect().center());
        return frame;
    });
    (new PictureView("note", card))->setGeometry((extent.width() - 46) / 2, 12, 46, 46);
    (new Label("您的作业尚未完成", message, card))->setGeometry(0, 64, extent.width(), 20);
    (new Label("是否先暂存,下次可继续答题", message, card))->setGeometry(0, 84, extent.width(), 20);

    const int half = extent.width() / 2;
    // On a card of 240 by 160 the lines run at x = 120 and y = 116. The buttons, each 119 by 43,
    // start at x = 0 and x = 121.
    const int top = extent.height() - buttonHeight;
    (new Panel({.fill = theme::line}, card))->setGeometry(0, top, extent.width(), 1);
    (new Panel({.fill = theme::line}, card))->setGeometry(half, top, 1, buttonHeight);
    const auto add = [&](const QString &title, int x, void (LeavePanel::*chosen)()) {
        auto *button = new Button(title, buttonLook, card);
        button->setGeometry(x, top + 1, half - 1, buttonHeight - 1);
        // Copies what it uses, as the constructor's locals are gone by the time of a click. The
        // signal follows close(), so closing must not delete the panel at once.
        connect(button, &Button::clicked, this, [=, this] {
            close();
            emit(this->*chosen)();
        });
        return button;
    };
    add("放弃", 0, &LeavePanel::gaveUp); // no key throws the answers away
    onKey(this, Qt::Key_Return, [draft = add("暂存", half + 1, &LeavePanel::wantsDraft)] { draft->click(); });
}
