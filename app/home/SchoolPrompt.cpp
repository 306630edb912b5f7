/*
 * Builds a fixed-size card in the middle of a dimmed widget: a picture, a sentence and a button
 * along the bottom edge. A function places the card, so it is centred from the widget's own size,
 * while its contents have fixed positions inside it. A click on the button runs the callback
 * handed to the constructor.
 */
#include "app/home/SchoolPrompt.h"

#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Panel.h"
#include "platform/ui/PictureView.h"

#include <QPainter>

namespace {

constexpr QSize extent(240, 190);
constexpr int buttonHeight = 44;

}

SchoolPrompt::SchoolPrompt(std::function<void()> confirmed)
{
    auto *card = new Panel({.radius = theme::radius}, this);
    place(card, [this] {
        QRect frame({}, extent);
        frame.moveCenter(rect().center());
        return frame;
    });
    (new PictureView("house", card))->setGeometry(63, 16, 114, 84);
    (new Label("您还没有完善您的学校信息哦",
               {.size = theme::detail, .colour = theme::text, .alignment = Qt::AlignCenter}, card))
        ->setGeometry(0, 112, extent.width(), 20);
    auto *line = new Panel({.fill = theme::line}, card);
    // The line takes the first of the 44 pixels at the bottom, at y = 146, and the button the 43
    // below it.
    line->setGeometry(0, extent.height() - buttonHeight, extent.width(), 1);
    auto *button = new Button("马上完善", {.text = theme::accent, .fill = theme::clear, .size = 14}, card);
    button->setGeometry(0, extent.height() - buttonHeight + 1, extent.width(), buttonHeight - 1);
    connect(button, &Button::clicked, this, std::move(confirmed));
}

void SchoolPrompt::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), QColor(0, 0, 0, 128)); }
