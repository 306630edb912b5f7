#include "app/basicdata/ChooserView.h"

#include "app/common/utils/VUDAnimationHelper.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Window.h"
#include "platform/ui/scrolling/ScrollView.h"

namespace {

constexpr int fading = 250;
constexpr int titleHeight = 52;
constexpr int headingHeight = 30;
constexpr int confirmHeight = 38;

}

ChooserView::ChooserView(const QString &question)
    : Panel({.fill = {0, 0, 0, 100}}, nullptr), card(new Panel({.radius = 10}, this)),
      title(new Label(question, {.size = 16, .alignment = Qt::AlignCenter, .bold = true}, card)),
      body(new ScrollView(card))
{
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
    add(new Label(heading, {.size = theme::detail, .colour = theme::faint}, body->content()), headingHeight);
}

ChoiceGrid *ChooserView::addGrid(int columns)
{
    auto *grid = new ChoiceGrid(columns, body->content());
    connect(grid, &ChoiceGrid::choicesChanged, this, &ChooserView::arrange);
    parts.append(grid);
    return grid;
}

Button *ChooserView::addConfirm(std::function<void()> action)
{
    confirm = new Button(text("ok"), {.radius = confirmHeight / 2}, card);
    connect(confirm, &Button::clicked, this, [=, this] {
        action();
        dismissFloatView();
    });
    onKey(this, Qt::Key_Return, [this] { confirm->click(); });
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
    const int inner = cardWidth - 2 * theme::margin;
    int length = 0;
    for (QWidget *part : parts) {
        part->setGeometry(0, length, inner, part->height());
        length += part->height();
    }
    const int foot = theme::margin + (confirm ? theme::gap + confirmHeight : 0);
    title->setGeometry(theme::margin, 0, inner, titleHeight);
    body->setGeometry(theme::margin, titleHeight, inner, std::min(length, height() - titleHeight - foot));
    body->measure();
    const int end = titleHeight + body->height();
    if (confirm)
        confirm->setGeometry(theme::margin, end + theme::gap, inner, confirmHeight);
    // The card grows downwards, so that what a finger has just touched stays where it is.
    const int tall = end + foot;
    card->setGeometry((width() - cardWidth) / 2, std::min(height() / 5, height() - tall), cardWidth, tall);
}
