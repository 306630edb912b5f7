#pragma once

#include "app/chat/rows/CPChatImageBubbleView.h"

/// The first picture of a video, under a play button.
class CPChatVideoBubbleView : public CPChatImageBubbleView
{
public:
    explicit CPChatVideoBubbleView(QWidget *parent);

    void setModel(const MessageModelPtr &next) override;

private:
    PictureView *videoPlayButton;
};
