/*
 * Shows a row of pages that turns one at a time. A change of the offset leads to arrange(), which
 * takes the page nearest to the middle as the current one, makes its neighbours and drops the
 * rest. Without pageCount or makePage nothing is shown.
 */
#include "platform/ui/scrolling/PageView.h"

#include "platform/ui/Drag.h"

PageView::PageView(QWidget *parent, Qt::Orientation axis) : Scroller(axis, parent)
{
    setMarkShown(false);
    // However fast the swipe, it turns one page.
    kinetic.rest = [this](double end) {
        // With a view of 300 and page 2 touched, an end at 800 is 0.67 pages on and becomes 900.
        const double pages = (end - touched * viewLength()) / std::max(1, viewLength());
        return (touched + (pages > 0.5 ? 1 : pages < -0.5 ? -1 : 0)) * viewLength();
    };
    finger->mayBegin = [this](QPoint, QPoint) { return !mayTurn || mayTurn(); };
    connect(finger, &Drag::touched, this, [this] { touched = page; });
}

void PageView::reload()
{
    qDeleteAll(std::exchange(pages, {}));
    page = std::clamp(page, 0, std::max(0, count() - 1));
    setContentLength(count() * viewLength());
    scrollToOffset(page * viewLength(), false);
    // An offset that stays the same reports no move, and the emptied hash would stay empty.
    arrange();
}

void PageView::recount()
{
    setContentLength(count() * viewLength());
    arrange();
}

void PageView::turnTo(int wanted, bool animated) { scrollToOffset(wanted * viewLength(), animated); }

bool PageView::scrollByKey(int key)
{
    const bool isBack = key == (isVertical() ? Qt::Key_Up : Qt::Key_Left);
    const int next = page + (isBack ? -1 : 1);
    if ((!isBack && key != (isVertical() ? Qt::Key_Down : Qt::Key_Right)) || next < 0 || next >= count()
        || (mayTurn && !mayTurn()))
        return false;
    turnTo(next);
    return true;
}

void PageView::arrange()
{
    if (viewLength() == 0 || !makePage || isMeasuring)
        return;
    const int nearest = std::clamp((offset() + viewLength() / 2) / viewLength(), 0, std::max(0, count() - 1));
    // keys() is a copy, so entries can be taken out meanwhile.
    for (int number : pages.keys())
        if (std::abs(number - nearest) > 1)
            pages.take(number)->deleteLater();
    for (int number = std::max(0, nearest - 1); number <= nearest + 1 && number < count(); ++number) {
        QWidget *&view = pages[number];
        if (!view) {
            view = makePage(number);
            view->setParent(this);
        }
        const int start = number * viewLength() - offset();
        view->setGeometry(QRect(isVertical() ? QPoint(0, start) : QPoint(start, 0), size()));
        view->show();
    }
    // Emitted halfway through a turn, not at its end.
    if (std::exchange(page, nearest) != nearest)
        emit turned(page);
}

void PageView::resizeEvent(QResizeEvent *event)
{
    const int shown = page;
    // With five pages, page 2 and a length shrinking from 300 to 100, the offset is cut from 600
    // to 400, which arrange() would take for page 4.
    isMeasuring = true;
    setContentLength(count() * viewLength());
    isMeasuring = false;
    scrollToOffset(shown * viewLength(), false);
    Scroller::resizeEvent(event);
}
