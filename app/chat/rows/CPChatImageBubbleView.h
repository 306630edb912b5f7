#pragma once

#include "app/chat/rows/CPChatBaseBubbleView.h"

class PictureView;

/// A picture. Its size comes from what the message says, so nothing moves when the picture arrives.
class CPChatImageBubbleView : public CPChatBaseBubbleView
{
public:
    explicit CPChatImageBubbleView(QWidget *parent);

    static QSize sizeFor(const MessageModel &model);
    void setModel(const MessageModelPtr &next) override;

private:
    void showPicture(const QImage &picture);

    PictureView *imageView;
};
