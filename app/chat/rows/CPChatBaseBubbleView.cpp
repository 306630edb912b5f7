#include "app/chat/rows/CPChatBaseBubbleView.h"

#include "platform/ui/Touch.h"
#include "platform/ui/pictures/Pictures.h"

#include <QPainter>
#include <qdrawutil.h>

void CPChatBaseBubbleView::setModel(const MessageModelPtr &next)
{
    model = next;
    update();
}

QRect CPChatBaseBubbleView::contentFrame() const
{
    return {QPoint(padding + (model->isSender ? 0 : tail), padding), size() - around({0, 0})};
}

void CPChatBaseBubbleView::routeTaps(QWidget *view, RouterEvent::Name name)
{
    view->setCursor(Qt::PointingHandCursor);
    onTap(view, [=, this] { route(this, {name, model}); });
}

void CPChatBaseBubbleView::paintEvent(QPaintEvent *)
{
    constexpr QMargins caps(12, 30, 12, 8);
    QPainter painter(this);
    qDrawBorderPixmap(&painter, rect(), caps,
                      pictures::named(model->isSender ? "chat_sender_bg" : "chat_receiver_bg", {40, 44}));
}
