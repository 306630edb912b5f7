#pragma once

#include "app/chat/rows/CPChatBaseBubbleView.h"

#include <QTimer>

/// A voice message: its length, a speaker that moves while it plays, and a red dot until it was played.
class CPChatAudioBubbleView : public CPChatBaseBubbleView
{
public:
    explicit CPChatAudioBubbleView(QWidget *parent);

    static QSize sizeFor(const MessageModel &) { return {81, 41}; }
    void setModel(const MessageModelPtr &next) override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QString speakerPicture() const;

    QTimer animation;
    int frame = 0;
};
