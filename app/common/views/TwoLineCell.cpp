/*
 * Lays out a title above a line of facts, both ending where the arrow begins.
 */
#include "app/common/views/TwoLineCell.h"

#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int arrowSide = 18;

}

TwoLineCell::TwoLineCell(QWidget *parent)
    : QWidget(parent), titleLabel(new Label({}, {}, this)),
      factsLabel(new Label({}, {.size = 12, .colour = theme::faint}, this))
{
    // Captured by value below, since the layout functions outlive this constructor.
    const auto arrowLeft = [this] { return width() - theme::gap - arrowSide; };
    place(titleLabel, [=] { return QRect(theme::margin, 11, arrowLeft() - theme::margin, 24); });
    place(factsLabel, [=] { return QRect(theme::margin, 37, arrowLeft() - theme::margin, 18); });
    place(new PictureView("cell_arrow", this),
          [=] { return QRect(arrowLeft(), (rowHeight - arrowSide) / 2, arrowSide, arrowSide); });
}

void TwoLineCell::fill(const QString &title, QStringList facts)
{
    // Works on the cell's own copy of the list. A, an empty fact and B give one separator between
    // A and B, not two.
    facts.removeAll("");
    titleLabel->setText(title);
    factsLabel->setText(facts.join("  ·  "));
}
