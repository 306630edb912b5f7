/*
 * Fills a list row with a picture and a name, and keeps the picture's rounding in step with its
 * size.
 */
#include "app/common/views/BaseTableViewCell.h"

#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

// 50 in a window 320 wide; a width of 375 gives 58, rounded down.
int BaseTableViewCell::rowHeight() { return 50 * screenSize().width() / 320; }

BaseTableViewCell::BaseTableViewCell(QWidget *parent) : ListCell(parent)
{
    picture()->setFit(PictureView::Fit::Filling);
    picture()->show();
}

void BaseTableViewCell::fill(const QString &name, const QString &pictureName, const QString &address)
{
    pictures::load(*picture(), address, pictureName);
    setTitle(name);
}

void BaseTableViewCell::resizeEvent(QResizeEvent *event)
{
    // The base class handles the resize first, so that the radius is half the width the picture
    // has afterwards.
    ListCell::resizeEvent(event);
    picture()->setRadius(picture()->width() / 2);
}
