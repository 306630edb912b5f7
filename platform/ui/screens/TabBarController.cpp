#include "platform/ui/screens/TabBarController.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int pictureSide = 28;

}

TabBarController::TabBarController(QWidget *parent)
    : ViewController(parent), tabBar(new Panel({.fill = theme::white, .lineAbove = true}, this))
{
}

TabBarController::~TabBarController()
{
    for (const Tab &tab : std::exchange(screens, {}))
        tab.screen->leave();
}

void TabBarController::setTabs(const QList<Tab> &tabs)
{
    for (const Tab &old : std::exchange(screens, tabs))
        old.screen->leave();
    current = 0;
    for (const Tab &tab : screens) {
        tab.screen->enter(this);
        tab.screen->hide();
    }
    makeButtons();
    arrange();
    if (isOnScreen())
        screen(current)->appear();
}

void TabBarController::makeButtons()
{
    qDeleteAll(std::exchange(buttons, {}));
    for (int index = 0; index < screens.size(); ++index) {
        auto *button = new Button(tabBar);
        button->setAccessibleName(screens[index].name);
        button->show();
        connect(button, &Button::clicked, this, [=, this] { select(index); });
        buttons.append(button);
    }
}

void TabBarController::select(int index)
{
    if (index == current || !screen(index))
        return;
    Slide::play(
        *this, Slide::Way::Push, false,
        [=, this] {
            screen(current)->disappear();
            current = index;
            arrange();
            if (isOnScreen())
                screen(current)->appear();
        },
        [this] { screen(current)->appeared(); });
}

void TabBarController::setBarHidden(bool hidden)
{
    barHidden = hidden;
    arrange();
}

void TabBarController::arrange()
{
    if (screens.isEmpty())
        return;
    const auto *stack = qobject_cast<NavigationController *>(screen(current));
    const bool hidden = barHidden || (stack && stack->hidesTabBar());
    tabBar->setVisible(!hidden);
    tabBar->setGeometry(0, height() - barHeight, width(), barHeight);
    screen(current)->setGeometry(0, 0, width(), height() - (hidden ? 0 : barHeight));
    for (int index = 0; index < screens.size(); ++index) {
        const Tab &tab = screens[index];
        if (index != current)
            tab.screen->hide();
        buttons[index]->setPicture(index == current ? tab.selectedPicture : tab.picture, {pictureSide, pictureSide});
        const int left = width() * index / int(screens.size());
        buttons[index]->setGeometry(left, 0, width() * (index + 1) / int(screens.size()) - left, barHeight);
    }
}

void TabBarController::viewWillAppear()
{
    arrange();
    if (!screens.isEmpty())
        screen(current)->appear();
}

void TabBarController::viewDidAppear()
{
    if (!screens.isEmpty())
        screen(current)->appeared();
}

void TabBarController::viewWillDisappear()
{
    if (!screens.isEmpty())
        screen(current)->disappear();
}

void TabBarController::resizeEvent(QResizeEvent *) { arrange(); }
