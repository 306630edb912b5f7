#pragma once

#include "app/chat/rows/CPChatBaseBubbleView.h"
#include "platform/ui/controls/TextBlock.h"

/// A text, whose links can be tapped. It keeps its lines from one frame to the next.
class CPChatTextBubbleView : public CPChatBaseBubbleView
{
public:
    explicit CPChatTextBubbleView(QWidget *parent);

    static QSize sizeFor(const MessageModel &model);
    void setModel(const MessageModelPtr &next) override;

protected:
    void paintEvent(QPaintEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    QPointF textCorner() const;
    QString linkAt(const QMouseEvent &event) const;

    std::optional<TextBlock> lines;
    QString pressedLink;
};
