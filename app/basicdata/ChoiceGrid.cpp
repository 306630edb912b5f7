#include "app/basicdata/ChoiceGrid.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int buttonHeight = 32;
constexpr int pitch = buttonHeight + theme::gap;
constexpr ButtonLook plain{
    .text = theme::text, .fill = theme::background, .border = theme::line, .size = 14, .radius = buttonHeight / 2};
constexpr ButtonLook marked{.size = 14, .radius = buttonHeight / 2};

}

ChoiceGrid::ChoiceGrid(int count, QWidget *parent) : QWidget(parent), columns(count) { setFixedHeight(0); }

void ChoiceGrid::setChoices(const QList<subjects::Entry> &choices, const QString &chosenName, const QStringList &banned)
{
    qDeleteAll(std::exchange(buttons, {}));
    for (const subjects::Entry &choice : choices) {
        auto *button = new Button(choice.name, plain, this);
        button->setCheckable(true);
        button->setEnabled(!banned.contains(choice.id));
        connect(button, &Button::clicked, this, [=, this] {
            mark(choice.name);
            emit chosen(choice);
        });
        place(button, [this, index = int(buttons.size())] {
            const int step = (width() + theme::gap) / columns;
            return QRect(index % columns * step, index / columns * pitch, step - theme::gap, buttonHeight);
        });
        button->show();
        buttons.append(button);
    }
    mark(chosenName);
    setFixedHeight(int(buttons.size() + columns - 1) / columns * pitch);
    emit choicesChanged();
}

void ChoiceGrid::mark(const QString &name)
{
    for (Button *button : buttons) {
        button->setChecked(button->text() == name);
        button->setLook(button->isChecked() ? marked : plain);
    }
}
