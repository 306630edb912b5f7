/*
 * Holds the model and paints the background for the kinds of bubble built on it. The tail is on
 * the left of a received bubble and on the right of a sent one, so contentFrame() shifts only the
 * former.
 */
#include "app/chat/rows/CPChatBaseBubbleView.h"

#include "platform/ui/Touch.h"
#include "platform/ui/pictures/Pictures.h"

#include <QPainter>

void CPChatBaseBubbleView::setModel(const MessageModelPtr &next)
{
    model = next;
    update();
}

QRect CPChatBaseBubbleView::contentFrame() const
{
    // around({0, 0}) is the bare border, 21 by 16, so a bubble of 81 by 41 leaves 60 by 25.
    return {QPoint(padding + (model->isSender ? 0 : tail), padding), size() - around({0, 0})};
}

void CPChatBaseBubbleView::routeTaps(QWidget *view, RouterEvent::Name name)
{
    view->setCursor(Qt::PointingHandCursor);
    // The model is read at the tap, so one call in a constructor serves whatever message the
    // bubble shows later.
    onChoice(view, [=, this] { route(this, {name, model}); });
}

void CPChatBaseBubbleView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    pictures::paint(painter, model->isSender ? "chat_sender_bg" : "chat_receiver_bg", rect());
}
