/*
 * Sets one button for each title in equal columns and paints the stripe under the current one
 * itself. A tap on another tab calls select() and then emits changed(), while select() alone emits
 * nothing. At least one title is needed, since paintEvent() reads the current button.
 */
#include "app/common/views/StripeTabs.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

#include <QPainter>

StripeTabs::StripeTabs(const QStringList &titles, QWidget *parent) : QWidget(parent)
{
    for (int tab = 0; tab < titles.size(); ++tab) {
        buttons.append(new Button(titles[tab], {}, this));
        place(buttons.last(), [=, this] {
            const int each = (width() - 2 * theme::gap) / int(titles.size());
            return QRect(theme::gap + tab * each, 0, each, height());
        });
        connect(buttons.last(), &Button::clicked, this, [=, this] {
            if (tab == current)
                return;
            select(tab);
            emit changed(tab);
        });
    }
    select(0);
}

void StripeTabs::select(int tab)
{
    current = tab;
    for (Button *button : buttons)
        button->setLook(
            {.text = button == buttons[tab] ? theme::accent : theme::text, .fill = theme::clear, .size = 14});
    update();
}

void StripeTabs::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), theme::white);
    // Lowering the top by height() - 2 leaves the bottom two pixels of the button's frame.
    painter.fillRect(buttons[current]->geometry().adjusted(0, height() - 2, 0, 0), theme::accent);
}
