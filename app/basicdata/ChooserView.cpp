#include "app/basicdata/ChooserView.h"

#include "app/common/utils/VUDAnimationHelper.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Window.h"

namespace {

constexpr int fading = 250;
constexpr int titleHeight = 52;
constexpr int headingHeight = 30;
constexpr int confirmHeight = 38;

}

ChooserView::ChooserView(const QString &title)
    : Panel({.fill = {0, 0, 0, 100}}, nullptr), card(new Panel({.radius = 10}, this))
{
    add(new Label(title, {.size = 16, .alignment = Qt::AlignCenter, .bold = true}, card), titleHeight);
    onTap(card, [] {});
    const auto leave = [this] {
        if (closesBesideCard)
            dismissFloatView();
    };
    onTap(this, leave);
    onKey(this, Qt::Key_Escape, leave);
}

void ChooserView::add(QWidget *view, int height)
{
    view->setFixedHeight(height);
    parts.append(view);
}

void ChooserView::addHeading(const QString &heading)
{
    add(new Label(heading, {.size = theme::detail, .colour = theme::faint}, card), headingHeight);
}

ChoiceGrid *ChooserView::addGrid(int columns)
{
    auto *grid = new ChoiceGrid(columns, card);
    connect(grid, &ChoiceGrid::choicesChanged, this, &ChooserView::arrange);
    parts.append(grid);
    return grid;
}

Button *ChooserView::addConfirm(std::function<void()> action)
{
    add(new QWidget(card), theme::gap);
    auto *confirm = new Button("确定", {.radius = confirmHeight / 2}, card);
    connect(confirm, &Button::clicked, this, [=, this] {
        action();
        dismissFloatView();
    });
    onKey(this, Qt::Key_Return, [confirm] { confirm->click(); });
    add(confirm, confirmHeight);
    return confirm;
}

void ChooserView::showInView(QWidget *opener)
{
    Window::key()->addOverlay(this, opener);
    VUDAnimationHelper::fadeIn(this, fading);
}

void ChooserView::dismissFloatView() { VUDAnimationHelper::fadeOut(this, fading); }

void ChooserView::arrange()
{
    const int cardWidth = width() * 280 / 320;
    int y = 0;
    for (QWidget *part : parts) {
        part->setGeometry(theme::margin, y, cardWidth - 2 * theme::margin, part->height());
        y += part->height();
    }
    y += theme::margin;
    // The card grows downwards, so that what a finger has just touched stays where it is.
    card->setGeometry((width() - cardWidth) / 2, std::max(0, std::min(height() / 5, height() - y)), cardWidth, y);
}
