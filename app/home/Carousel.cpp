/*
 * Shows pictures as pages with dots below, and turns to the next page every two seconds while the
 * widget is shown. The subclasses give showPictures a count, a first page and a function that
 * fills a page; web pictures and named ones differ only in that function.
 */
#include "app/home/Carousel.h"

#include "platform/ui/controls/PageDots.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/scrolling/PageView.h"

using namespace std::chrono_literals;

Carousel::Carousel(QWidget *parent) : QWidget(parent), pages(new PageView(this)), dots(new PageDots(this))
{
    // The timer may fire before there are pictures, so the count needs an answer from the start.
    pages->pageCount = [] { return 0; };
    connect(pages, &PageView::turned, dots, &PageDots::setCurrent);
    place(pages, [this] { return rect(); });
    place(dots, [this] { return QRect(0, height() - 24, width(), 20); });

    timer.setInterval(2s);
    connect(&timer, &QTimer::timeout, this, [this] {
        // After the last page comes the first: with 3 pages, page 2 leads to 3 % 3 = 0. A count of
        // 0 must not reach the modulo.
        if (const int count = pages->pageCount())
            pages->turnTo((pages->current() + 1) % count);
    });
}

void Carousel::showPictures(int count, int first, std::function<void(int, PictureView &)> fill)
{
    pages->pageCount = [count] { return count; };
    pages->makePage = [fill = std::move(fill)](int page) {
        auto *view = new PictureView;
        view->setFit(PictureView::Fit::Filling);
        fill(page, *view);
        return view;
    };
    dots->setCount(count);
    pages->reload();
    // A first page beyond the end falls back to 0, as with a web banner of a single picture, which
    // asks for page 1.
    pages->turnTo(first < count ? first : 0, false);
}

int Carousel::currentPage() const { return pages->current(); }

void RootTableViewCell::configUIWithArray(const QStringList &addresses)
{
    // The addresses are copied into the function, as pages may be made after the caller's list is
    // gone.
    showPictures(int(addresses.size()), 1,
                 [=](int page, PictureView &view) { pictures::load(view, addresses[page], "0"); });
}

void CFIndexCollectionViewCell::configUIWithArray(const QStringList &names)
{
    showPictures(int(names.size()), 0, [=](int page, PictureView &view) { view.setPicture(names[page]); });
}
