/*
 * Lays the address over a map picture that is the same for each place. Picture, band and label are
 * nested, so each is placed in its parent's coordinates, and setModel() sets them out anew from
 * the bubble's current size.
 */
#include "app/chat/rows/CPChatLocationBubbleView.h"

#include "app/chat/rows/MessageText.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"

namespace {

constexpr int side = 95;
constexpr int widest = 130;
constexpr int bandHeight = 30;
constexpr int inset = 5;

}

CPChatLocationBubbleView::CPChatLocationBubbleView(QWidget *parent)
    : CPChatBaseBubbleView(parent), locationImageView(new PictureView("chat_location_preview", this)),
      band(new Panel({.fill = {0, 0, 0, 130}}, locationImageView)),
      addressLabel(new Label({}, messageText::addressStyle, band))
{
    routeTaps(this, RouterEvent::LocationBubbleTap);
}

QSize CPChatLocationBubbleView::sizeFor(const MessageModel &model)
{
    // The width follows the measured address: 60 + 10 is raised to 95, 100 + 10 stays 110, and 300
    // + 10 is held at 130, which leaves the label 120.
    return around({std::clamp(qCeil(model.size.width()) + 2 * inset, side, widest), side});
}

void CPChatLocationBubbleView::setModel(const MessageModelPtr &next)
{
    CPChatBaseBubbleView::setModel(next);
    locationImageView->setGeometry(contentFrame());
    band->setGeometry(0, side - bandHeight, locationImageView->width(), bandHeight);
    // Without an address the band would only darken the picture.
    band->setVisible(!model->content.isEmpty());
    addressLabel->setGeometry(band->rect().adjusted(inset, 0, -inset, 0));
    addressLabel->setText(model->content);
}
