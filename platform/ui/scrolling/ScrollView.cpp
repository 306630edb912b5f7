/*
 * Scrolls one inner widget by moving it against the offset. Its length comes from the views in it,
 * measured again at each occasion below, since nothing here listens for changes in them.
 */
#include "platform/ui/scrolling/ScrollView.h"

#include "platform/ui/Drag.h"

ScrollView::ScrollView(QWidget *parent, Qt::Orientation along)
    : Scroller(along, parent), axis(along), inner(new QWidget(this))
{
    connect(finger, &Drag::touched, this, &ScrollView::measure);
}

void ScrollView::setEndMargin(int points)
{
    endMargin = points;
    measure();
}

void ScrollView::measure()
{
    const QRect views = inner->childrenRect();
    // QRect's bottom and right lie one short of the edge: a view 700 high at 0 ends at 699.
    setContentLength((axis == Qt::Vertical ? views.bottom() : views.right()) + 1 + endMargin);
    arrange();
}

void ScrollView::arrange()
{
    const int length = std::max(contentLength(), viewLength());
    inner->setGeometry(axis == Qt::Vertical ? QRect(0, -offset(), width(), length)
                                            : QRect(-offset(), 0, length, height()));
}

void ScrollView::resizeEvent(QResizeEvent *event)
{
    Scroller::resizeEvent(event);
    measure();
}

void ScrollView::showEvent(QShowEvent *) { measure(); }

void ScrollView::wheelEvent(QWheelEvent *event)
{
    measure();
    Scroller::wheelEvent(event);
}
