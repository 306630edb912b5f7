/*
 * Lays out one row by hand, without a Qt layout. Each setter hands its value to a child widget and
 * then calls arrange(), as a resize does, so that the places follow what is shown. Picture and
 * arrow take their room from the two ends first, and the labels share what remains.
 */
#include "platform/ui/lists/ListCell.h"

#include "platform/ui/pictures/PictureView.h"

namespace {

constexpr int largestPicture = 36;
constexpr int arrowSide = 18;

}

ListCell::ListCell(QWidget *parent)
    : QWidget(parent), image(new PictureView(this)), titleLabel(new Label({}, {}, this)),
      detailLabel(
          new Label({}, {.size = 14, .colour = theme::faint, .alignment = Qt::AlignRight | Qt::AlignVCenter}, this)),
      arrow(new PictureView("cell_arrow", this))
{
    image->hide();
    arrow->hide();
}

void ListCell::setPicture(const QString &name)
{
    image->setPicture(name);
    image->setVisible(!name.isEmpty());
    arrange();
}

void ListCell::setTitle(const QString &title)
{
    titleLabel->setText(title);
    arrange();
}

void ListCell::setDetail(const QString &detail)
{
    detailLabel->setText(detail);
    arrange();
}

void ListCell::setArrow(bool shown)
{
    arrow->setVisible(shown);
    arrange();
}

void ListCell::resizeEvent(QResizeEvent *) { arrange(); }

void ListCell::arrange()
{
    int left = theme::margin;
    int right = width() - theme::margin;
    // isHidden() tells only of an explicit hide(); isVisible() would also be false while the
    // parent is not yet shown.
    if (!image->isHidden()) {
        const int side = std::min(largestPicture, height() * 6 / 10);
        image->setGeometry(left, (height() - side) / 2, side, side);
        left += side + theme::gap;
    }
    if (!arrow->isHidden()) {
        right -= arrowSide - 5; // the glyph has room of its own at its end
        arrow->setGeometry(right, (height() - arrowSide) / 2, arrowSide, arrowSide);
    }
    // The title has its length; the detail takes what is left, at least a third.
    const int room = right - left - theme::gap;
    const int wanted = std::min(detailLabel->sizeHint().width() + 1, room);
    // With a room of 300, a title of 250 and a detail of 120, the detail gets max(100, 49) = 100
    // and the title 200.
    const int detailWidth = std::min(wanted, std::max(room / 3, room - titleLabel->sizeHint().width() - 1));
    detailLabel->setGeometry(right - detailWidth, 0, detailWidth, height());
    titleLabel->setGeometry(left, 0, room - detailWidth, height());
}
