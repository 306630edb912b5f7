#include "app/common/pdf/ZPDFReaderController.h"

#include "app/common/pdf/ZPDFView.h"
#include "app/common/views/XGNoDataView.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/scrolling/PageView.h"
#include "platform/ui/scrolling/ZoomView.h"

#include <QWheelEvent>

namespace {

constexpr int footHeight = 30;
constexpr int numberWidth = 80; // "1024 / 1024"

// A page that leaves the wheel to the pages. With the Control key it zooms, and so it does from then on.
class Leaf : public ZoomView
{
public:
    using ZoomView::ZoomView;

protected:
    void wheelEvent(QWheelEvent *event) override
    {
        if (zoom() > 1 || event->modifiers() & Qt::ControlModifier)
            ZoomView::wheelEvent(event);
        else
            event->ignore();
    }
};

}

ZPDFReaderController::ZPDFReaderController(const QString &titleText, const QString &fileName, const QString &note)
    : fileName(fileName), note(note)
{
    setTitle(titleText);
    setBackground(theme::background);
}

void ZPDFReaderController::viewDidLoad()
{
    pages = new PageView(this, Qt::Vertical);
    pages->pageCount = [this] { return std::max(1, pageCount); };
    pages->makePage = [this](int page) { return makePage(page); };
    place(pages, [this] { return rect().adjusted(0, 0, 0, -footHeight); });
    pages->reload();

    const auto foot = [this](Qt::Alignment side, int besides = 0) {
        auto *label = new Label({}, {.size = 12, .colour = theme::faint, .alignment = side | Qt::AlignVCenter}, this);
        place(label,
              [=, this] { return rect().adjusted(theme::margin, height() - footHeight, -theme::margin - besides, 0); });
        return label;
    };
    foot(Qt::AlignLeft, numberWidth)->setText(note);
    number = foot(note.isEmpty() ? Qt::AlignHCenter : Qt::AlignRight);
    connect(pages, &PageView::turned, this, &ZPDFReaderController::showNumber);
    connect(pages, &PageView::turned, this, &ZPDFReaderController::drawPages);
}

QWidget *ZPDFReaderController::makePage(int page)
{
    auto *view = new ZPDFView(fileName, page);
    connect(view, &ZPDFView::changed, this, &ZPDFReaderController::drawPages);
    connect(view, &ZPDFView::counted, this, [this](int count) {
        if (pageCount > 0)
            return;
        pageCount = count;
        pages->recount();
        showNumber();
    });
    connect(view, &ZPDFView::failed, this, [this] {
        if (pageCount > 0)
            return;
        (new XGNoDataView("nodata_document", text("document.unreadable")))->cover(this);
        emit foundUnreadable();
    });
    return new Leaf(view);
}

// One at a time, the page that is seen first: each may take much time and memory.
void ZPDFReaderController::drawPages()
{
    bool isBusy = false;
    for (int page : {pages->current(), pages->current() + 1, pages->current() - 1}) {
        auto *leaf = static_cast<Leaf *>(pages->pageAt(page));
        auto *view = leaf ? static_cast<ZPDFView *>(leaf->content()) : nullptr;
        if (view && isBusy)
            view->pause();
        else if (view)
            isBusy = view->draw();
    }
}

void ZPDFReaderController::showNumber()
{
    number->setText(QString("%1 / %2").arg(pages->current() + 1).arg(pageCount));
}
