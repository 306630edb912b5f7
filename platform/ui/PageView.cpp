#include "platform/ui/PageView.h"

#include "platform/ui/Drag.h"

PageView::PageView(QWidget *parent) : Scroller(Qt::Horizontal, parent)
{
    setMarkShown(false);
    // However fast the swipe, it turns one page.
    kinetic.rest = [this](double end) {
        const double pages = (end - touched * width()) / std::max(1, width());
        return (touched + (pages > 0.5 ? 1 : pages < -0.5 ? -1 : 0)) * width();
    };
    connect(finger, &Drag::touched, this, [this] { touched = page; });
}

void PageView::reload()
{
    qDeleteAll(std::exchange(pages, {}));
    page = std::clamp(page, 0, std::max(0, count() - 1));
    setContentLength(count() * width());
    scrollToOffset(page * width(), false);
    arrange();
}

void PageView::turnTo(int wanted, bool animated) { scrollToOffset(wanted * width(), animated); }

void PageView::arrange()
{
    if (width() == 0 || !makePage)
        return;
    const int nearest = std::clamp((offset() + width() / 2) / width(), 0, std::max(0, count() - 1));
    for (int number : pages.keys())
        if (std::abs(number - nearest) > 1)
            pages.take(number)->deleteLater();
    for (int number = std::max(0, nearest - 1); number <= nearest + 1 && number < count(); ++number) {
        QWidget *&view = pages[number];
        if (!view) {
            view = makePage(number);
            view->setParent(this);
        }
        view->setGeometry(number * width() - offset(), 0, width(), height());
        view->show();
    }
    if (std::exchange(page, nearest) != nearest)
        emit turned(page);
}

void PageView::resizeEvent(QResizeEvent *event)
{
    const int shown = page;
    setContentLength(count() * width());
    scrollToOffset(shown * width(), false);
    Scroller::resizeEvent(event);
}
