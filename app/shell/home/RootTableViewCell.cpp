/*
 * Shows pictures as pages to turn, with dots near the lower edge. The page functions are set
 * before reload, which builds on them, and the turned signal keeps the dots in step. The timer
 * gets its interval here but is not started, so the pages don't turn by themselves until it is.
 */
#include "app/shell/home/RootTableViewCell.h"

#include "platform/ui/Layout.h"
#include "platform/ui/PageDots.h"
#include "platform/ui/PageView.h"
#include "platform/ui/PictureView.h"
#include "platform/ui/Pictures.h"

using namespace std::chrono_literals;

RootTableViewCell::RootTableViewCell(const QStringList &names, QWidget *parent)
    : QWidget(parent), pages(new PageView(this))
{
    pages->pageCount = [count = int(names.size())] { return count; };
    pages->makePage = [names](int page) {
        auto *view = new PictureView;
        view->setFit(PictureView::Fit::Filling);
        if (pictures::exists(names[page]))
            view->setPicture(names[page]);
        else
            pictures::load(*view, names[page], "index_background");
        return view;
    };
    auto *dots = new PageDots(this);
    dots->setCount(int(names.size()));
    connect(pages, &PageView::turned, dots, &PageDots::setCurrent);
    place(pages, [this] { return rect(); });
    place(dots, [this] { return QRect(0, height() - 24, width(), 20); });
    pages->reload();
    // Begins with the second picture if there is one: 3 names give min(1, 2) = 1, a single name
    // gives 0.
    pages->turnTo(std::min<int>(1, int(names.size()) - 1), false);

    timer.setInterval(2s);
    connect(&timer, &QTimer::timeout, this, [this, count = int(names.size())] {
        // With 3 pictures, page 2 goes to (2 + 1) % 3 = 0; the test keeps an empty list from a
        // division by zero.
        pages->turnTo(count > 0 ? (pages->current() + 1) % count : 0);
    });
}

int RootTableViewCell::currentPage() const { return pages->current(); }
