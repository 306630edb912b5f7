#include "app/common/views/VUDNavigationBar.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Layout.h"

VUDNavigationBar::VUDNavigationBar(QWidget *parent) : PictureView("NavigationBackground", parent)
{
    setFit(Fit::Stretched);
}

void VUDNavigationBar::addTitle(const QString &title)
{
    place(new Label(title, {.size = 16, .colour = theme::white, .alignment = Qt::AlignCenter}, this),
          [this] { return QRect(width() / 2 - 50, 22, 100, height() - 22); });
}

void VUDNavigationBar::addLeft(const Item &item)
{
    connect(addButton(item), &Button::clicked, this, &VUDNavigationBar::navigtionBarLeftDidTap);
}

void VUDNavigationBar::addRight(Item item)
{
    const QString name = item.title;
    if (!item.icon.isEmpty())
        item.title.clear();
    Button *button = addButton(item);
    button->setAccessibleName(name);
    connect(button, &Button::clicked, this, &VUDNavigationBar::navigtionBarRightDidTap);
}

Button *VUDNavigationBar::addButton(const Item &item)
{
    auto *button = new Button(item.title, {.fill = theme::clear, .size = theme::detail}, this);
    button->setPicture(item.icon);
    button->setGeometry(item.rect);
    return button;
}
