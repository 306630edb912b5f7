#include "platform/ui/screens/NavigationBar.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"

#include <QPainter>

namespace {

constexpr int statusHeight = NavigationBar::barHeight - NavigationBar::itemHeight;
constexpr int pictureSide = 26;
constexpr int smallestItem = 44; // what a finger can hit
constexpr int edge = 4;
constexpr int textMargin = 18; // both sides together: a text ends where the screen's own views do

// By value: what is called may give the bar other items.
void call(std::function<void()> action) { action(); }

}

NavigationBar::NavigationBar(QWidget *parent)
    : QWidget(parent), title(new Label({}, {.size = theme::heading, .alignment = Qt::AlignCenter}, this)),
      left(new Button({}, {.text = theme::title, .fill = theme::clear}, this)),
      right(new Button({}, {.text = theme::title, .fill = theme::clear}, this))
{
    title->resize(0, itemHeight); // else Qt would ask its font for a size, which takes long at the start
    connect(left, &Button::clicked, this, [this] { call(leftTapped); });
    connect(right, &Button::clicked, this, [this] { call(rightTapped); });
}

void NavigationBar::fill(Button *button, const std::optional<BarItem> &item)
{
    const bool isShown = item && !(item->text.isEmpty() && item->picture.isEmpty()); // an empty one takes the last away
    button->setVisible(isShown);
    if (!isShown)
        return;
    button->setLook({.text = item->isMain ? theme::accent : theme::title, .fill = theme::clear});
    button->setText(item->text);
    button->setEnabled(bool(item->tapped));
    button->setPicture(item->picture, {pictureSide, pictureSide});
    auto &tapped = button == left ? leftTapped : rightTapped;
    tapped = item->tapped ? item->tapped : [] {};
}

void NavigationBar::showItem(const NavigationItem &item, const BarItem &back, bool canGoBack)
{
    title->setText(item.title);
    title->setVisible(!item.titleView);
    if (titleView && titleView != item.titleView)
        titleView->hide();
    titleView = item.titleView;
    if (titleView) {
        titleView->setParent(this);
        titleView->show();
    }
    const std::optional<BarItem> backItem = canGoBack && !item.backHidden ? std::optional(back) : std::nullopt;
    fill(left, item.left ? item.left : backItem);
    fill(right, item.right);
    arrange();
}

void NavigationBar::arrange()
{
    int side = edge;
    for (Button *button : {left, right}) {
        if (button->isHidden())
            continue;
        const int margin = button->text().isEmpty() ? 0 : textMargin;
        const int width = std::max(smallestItem, button->sizeHint().width() + margin);
        button->setGeometry(button == left ? edge : this->width() - edge - width, statusHeight, width, itemHeight);
        side = std::max(side, width + 2 * edge);
    }
    // The same room on both sides keeps the title in the middle.
    const QRect middle(side, statusHeight, width() - 2 * side, itemHeight);
    title->setGeometry(middle);
    if (titleView) {
        QRect frame({}, titleView->maximumSize().boundedTo(middle.size()));
        frame.moveCenter(middle.center());
        titleView->setGeometry(frame);
    }
}

void NavigationBar::resizeEvent(QResizeEvent *) { arrange(); }

void NavigationBar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), theme::white);
    theme::paintLine(painter, {0, height() - 1, width(), 1});
}
