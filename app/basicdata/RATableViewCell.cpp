#include "app/basicdata/RATableViewCell.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"

namespace {

constexpr int deepest = 3; // further down there would be no room for a name

const char *iconOf(const RATableViewCell::Node &node)
{
    const bool isTop = node.level == 0;
    const bool hasChildren = node.childrenCount > 0;
    const bool opens = node.isRoot ? isTop || hasChildren : isTop && hasChildren;
    return !opens ? "TreeNode" : node.isFolded ? "TreeNodeExpand" : "TreeNodeFold";
}

}

RATableViewCell::RATableViewCell(QWidget *parent)
    : QWidget(parent), mark(new Panel({.fill = theme::clear}, this)), icon(new PictureView(this)),
      imageBk(new Panel({.fill = theme::background, .radius = 10}, this)),
      customTitleLabel(new Label({}, {.size = theme::detail, .lines = 0}, this)),
      detailedLabel(new Label({}, {.size = theme::small, .colour = theme::faint}, this)),
      additionButton(new Button({}, plainButton, this))
{
    additionButton->setPicture("go_yellow", {30, 30});
    connect(additionButton, &Button::clicked, this, [this] {
        if (additionButtonTapAction)
            additionButtonTapAction();
    });
}

void RATableViewCell::setupWithTitle(const Node &node)
{
    customTitleLabel->setText(node.title);
    detailedLabel->setText(node.detailText);
    icon->setPicture(iconOf(node));
    level = std::clamp(node.level, 0, deepest);
    arrange();
}

void RATableViewCell::setColour(const QColor &colour) { mark->setLook({.fill = colour}); }

void RATableViewCell::arrange()
{
    const auto x = [this](int points) { return width() * points / 320; };
    const int strip = 50 + 30 * level;
    const int side = 30 - 4 * level;
    const int detail = detailedLabel->text().isEmpty() ? 0 : 18;
    mark->setGeometry(x(24), 0, 3, rowHeight);
    icon->setGeometry(x(level == 0 ? 10 : strip - 30), (rowHeight - side) / 2, side, side);
    imageBk->setGeometry(x(strip), 7, x(300 - strip), 50);
    customTitleLabel->setGeometry(x(strip + 10), 7, x(245 - strip), 50 - detail);
    detailedLabel->setGeometry(x(strip + 10), 54 - detail, x(245 - strip), detail);
    additionButton->setGeometry(x(260), 17, 30, 30);
}
