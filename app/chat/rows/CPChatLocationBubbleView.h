#pragma once

#include "app/chat/rows/CPChatBaseBubbleView.h"

class Label;
class Panel;
class PictureView;

/// A picture of a map with the address along its bottom.
class CPChatLocationBubbleView : public CPChatBaseBubbleView
{
public:
    explicit CPChatLocationBubbleView(QWidget *parent);

    static QSize sizeFor(const MessageModel &model);
    void setModel(const MessageModelPtr &next) override;

private:
    PictureView *locationImageView;
    Panel *band;
    Label *addressLabel;
};
