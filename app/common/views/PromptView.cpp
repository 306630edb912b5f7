/*
 * Centres a card of fixed size with a picture, a sentence and one button for each choice, in
 * columns of equal width. There must be at least one choice, since the width is divided by their
 * number and the first button is used for the keys.
 */
#include "app/common/views/PromptView.h"

#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr QSize extent(240, 190);
constexpr int buttonHeight = 44;
constexpr int buttonTop = extent.height() - buttonHeight;

}

PromptView::PromptView(const QString &picture, const QString &sentence, const QList<Choice> &choices)
    : Panel({.fill = {0, 0, 0, 128}}, nullptr)
{
    auto *card = new Panel({.radius = theme::radius}, this);
    place(card, [this] {
        QRect frame({}, extent);
        frame.moveCenter(rect().center());
        return frame;
    });
    (new PictureView(picture, card))->setGeometry(63, 20, 114, 80);
    (new Label(sentence, {.size = theme::detail, .colour = theme::text, .alignment = Qt::AlignCenter}, card))
        ->setGeometry(0, 112, extent.width(), 20);
    (new Panel({.fill = theme::line}, card))->setGeometry(0, buttonTop, extent.width(), 1);

    // Two choices get 120 each. A remainder of the division stays free at the right.
    const int buttonWidth = extent.width() / int(choices.size());
    int left = 0;
    QList<Button *> buttons;
    for (const Choice &choice : choices) {
        // Compares addresses, not titles, so choice has to remain a reference into the list.
        const QColor colour = &choice == &choices.last() ? theme::accent : theme::text;
        auto *button = new Button(choice.title, {.text = colour, .fill = theme::clear, .size = 14}, card);
        button->setGeometry(left, buttonTop + 1, buttonWidth, buttonHeight - 1);
        // The action is copied, because the caller's list need not live until the click. The
        // prompt closes before it runs, and an empty action just closes.
        connect(button, &Button::clicked, this, [this, chosen = choice.chosen] {
            close();
            if (chosen)
                chosen();
        });
        // Lines stand only between buttons, so the first has none at its left.
        if (left > 0)
            (new Panel({.fill = theme::line}, card))->setGeometry(left, buttonTop, 1, buttonHeight);
        left += buttonWidth;
        buttons.append(button);
    }
    if (buttons.size() > 1)
        obeyKeys(this, buttons.first(), buttons.last());
    else // the one way leads on, which is not what Escape means
        onKey(this, Qt::Key_Return, [on = buttons.first()] { on->click(); });
}
