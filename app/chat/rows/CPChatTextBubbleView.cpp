/*
 * Lays out the runs of a message once, paints them from that layout and makes events of taps on
 * links. Painting and hit tests both use lines, so setModel() must come before any of them. Press
 * and release have to meet on the same link for a tap; a press elsewhere is left unaccepted and
 * goes on to the parent.
 */
#include "app/chat/rows/CPChatTextBubbleView.h"

#include "app/chat/rows/MessageText.h"

#include <QMouseEvent>
#include <QPainter>

// Without tracking, moves would arrive only while a button is held, and the cursor would not
// change over a link.
CPChatTextBubbleView::CPChatTextBubbleView(QWidget *parent) : CPChatBaseBubbleView(parent) { setMouseTracking(true); }

QSize CPChatTextBubbleView::sizeFor(const MessageModel &model)
{
    // A text of 10 by 17 gives 34 by 33, which is raised to 34 by 40.
    return around(model.size.toSize() + QSize(3, 0)).expandedTo({32, 40});
}

void CPChatTextBubbleView::setModel(const MessageModelPtr &next)
{
    // The layout is kept for the same model, so runs changed inside a model are not picked up
    // here.
    if (next == model)
        return;
    CPChatBaseBubbleView::setModel(next);
    lines.emplace(model->runs, messageText::style, theme::font(messageText::style.size),
                  QSizeF(messageText::widest, TextBlock::endless));
}

QPointF CPChatTextBubbleView::textCorner() const
{
    // The room left over is shared out evenly: a bubble 40 high has 24 for a text of 17, which
    // starts int(3.5) = 3 below the content's top.
    const QSizeF spare = QSizeF(contentFrame().size()) - model->size;
    return contentFrame().topLeft() + QPoint(int(spare.width() / 2), int(spare.height() / 2));
}

QString CPChatTextBubbleView::linkAt(const QMouseEvent &event) const
{
    return lines->linkAt(event.position() - textCorner());
}

void CPChatTextBubbleView::paintEvent(QPaintEvent *event)
{
    CPChatBaseBubbleView::paintEvent(event);
    QPainter painter(this);
    painter.setClipRect(event->rect()); // of a long text only the lines in view
    painter.setPen(messageText::style.colour);
    lines->paint(painter, textCorner());
}

void CPChatTextBubbleView::mouseMoveEvent(QMouseEvent *event)
{
    setCursor(linkAt(*event).isEmpty() ? Qt::ArrowCursor : Qt::PointingHandCursor);
}

void CPChatTextBubbleView::mousePressEvent(QMouseEvent *event)
{
    pressedLink = event->button() == Qt::LeftButton ? linkAt(*event) : QString();
    event->setAccepted(!pressedLink.isEmpty());
}

void CPChatTextBubbleView::mouseReleaseEvent(QMouseEvent *event)
{
    // Cleared in every case, so a press makes one tap at most.
    const QString link = std::exchange(pressedLink, {});
    event->setAccepted(!link.isEmpty());
    if (link.isEmpty() || link != linkAt(*event))
        return;
    if (link == messageText::wholeText)
        route(this, {RouterEvent::WholeTextTap, model});
    else
        route(this, {RouterEvent::TextURLTap, model, QUrl(link)});
}
