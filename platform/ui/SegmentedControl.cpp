#include "platform/ui/SegmentedControl.h"

#include "platform/ui/Button.h"

SegmentedControl::SegmentedControl(const QStringList &items, QWidget *parent) : QWidget(parent)
{
    for (int item = 0; item < items.size(); ++item) {
        auto *button = new Button(items[item], {}, this);
        connect(button, &Button::clicked, this, [=, this] {
            if (item == current)
                return;
            select(item);
            emit changed(item);
        });
        buttons.append(button);
    }
    select(0);
}

void SegmentedControl::select(int item)
{
    current = item;
    for (int index = 0; index < buttons.size(); ++index)
        buttons[index]->setLook({.text = index == current ? theme::white : theme::accent,
                                 .fill = index == current ? theme::accent : theme::white,
                                 .border = theme::accent, .size = 14, .radius = 4});
}

void SegmentedControl::resizeEvent(QResizeEvent *)
{
    const int count = int(buttons.size());
    for (int index = 0; index < count; ++index) {
        // Neighbours share a border.
        const int left = (width() - 1) * index / count;
        buttons[index]->setGeometry(left, 0, (width() - 1) * (index + 1) / count - left + 1, height());
    }
}
