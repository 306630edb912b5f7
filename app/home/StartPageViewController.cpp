/*
 * Runs a guide of three pages in a PageView with a row of dots over it. viewDidLoad() gives the
 * PageView its page count and its page maker before it calls reload(), and makePage() builds each
 * page from pictures and texts named after the page's index. A tap, Space or Return goes one page
 * on. On the last page the button or either key calls finish(), which sets a flag in the settings
 * and shows the tabs.
 */
#include "app/home/StartPageViewController.h"

#include "app/common/VUDFileHelper.h"
#include "app/session/Application.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/PageDots.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/scrolling/PageView.h"

namespace {

constexpr int pageCount = 3;
constexpr int lastPage = pageCount - 1;

}

void StartPageViewController::viewDidLoad()
{
    pages = new PageView(this);
    dots = new PageDots(this);
    dots->setCount(pageCount);
    dots->setColours({125, 153, 255}, {234, 234, 234});
    connect(pages, &PageView::turned, this, [this](int page) {
        dots->setCurrent(page);
        // The last page's button reaches from 53 to 13 pixels above the bottom and would lie under
        // the dots, which begin at 38.
        dots->setVisible(page != lastPage);
    });
    pages->pageCount = [] { return pageCount; };
    pages->makePage = [this](int page) { return makePage(page); };
    place(pages, [this] { return rect(); });
    place(dots, [this] { return QRect(width() / 2 - 85, height() - 38, 170, 20); });
    pages->reload();
    const auto next = [this] {
        const int page = pages->current();
        if (page == lastPage)
            finish();
        else
            pages->turnTo(page + 1);
    };
    onKey(pages, Qt::Key_Space, next);
    onKey(pages, Qt::Key_Return, next);
    pages->setFocus();
}

QWidget *StartPageViewController::makePage(int page)
{
    // Names count from one: page 0 takes the pictures and texts of student_yd1.
    const QString name = QString("student_yd%1").arg(page + 1);
    auto *view = new QWidget;
    auto *ground = new PictureView(name + "_ground", view);
    place(ground, [view] { return view->rect(); });
    place(new PictureView(name, view), {0, 36, 320, 360});
    place(new Label(text(name + ".title"), {.size = 24, .alignment = Qt::AlignCenter, .bold = true}, view),
          {20, 412, 280, 34});
    place(new Label(text(name + ".text"), {.size = 14, .colour = theme::text, .alignment = Qt::AlignCenter}, view),
          {20, 450, 280, 22});
    // The last page gets no tap handler, so a stray tap does not leave the guide.
    if (page != lastPage) {
        onTap(view, [=, this] { pages->turnTo(page + 1); });
        return view;
    }
    auto *enter = new Button(text("guide.enter"), {.size = 16, .radius = 20}, view);
    place(enter, [view] { return QRect(view->width() / 2 - 60, view->height() - 53, 120, 40); });
    connect(enter, &Button::clicked, this, &StartPageViewController::finish);
    return view;
}

void StartPageViewController::finish()
{
    settings().set(keys::firstStart_1, true);
    Application::instance().showTabs();
}
