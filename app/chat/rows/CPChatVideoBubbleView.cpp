/*
 * Puts a play button over the picture bubble. The button sends VideoTap, while the rest of the
 * bubble keeps the ImageBubbleTap that the base class set up.
 */
#include "app/chat/rows/CPChatVideoBubbleView.h"

#include "platform/ui/pictures/PictureView.h"

CPChatVideoBubbleView::CPChatVideoBubbleView(QWidget *parent)
    : CPChatImageBubbleView(parent), videoPlayButton(new PictureView("chat_video_play", this))
{
    routeTaps(videoPlayButton, RouterEvent::VideoTap);
}

void CPChatVideoBubbleView::setModel(const MessageModelPtr &next)
{
    CPChatImageBubbleView::setModel(next);
    // At most 50 by 50 and never larger than the picture: on one of 120 by 40 it is 50 by 40.
    QRect frame({}, contentFrame().size().boundedTo({50, 50}));
    frame.moveCenter(contentFrame().center());
    videoPlayButton->setGeometry(frame);
}
