#include "app/common/views/ZPDFReaderController.h"

#include "app/common/views/XGNoDataView.h"
#include "platform/base/Module.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/scrolling/PageView.h"
#include "platform/ui/scrolling/ZoomView.h"

#include <QWheelEvent>

namespace {

constexpr int footHeight = 30;

// A page on which the wheel turns to the next one. With the Control key it zooms, and so it does from then on.
class Leaf : public ZoomView
{
public:
    Leaf(QWidget *paper, PageView &pages) : ZoomView(paper), pages(pages) {}

protected:
    void wheelEvent(QWheelEvent *event) override
    {
        if (zoom() > 1 || event->modifiers() & Qt::ControlModifier)
            return ZoomView::wheelEvent(event);
        turned += event->angleDelta().y(); // a touchpad sends a notch in many small steps
        if (std::abs(turned) < QWheelEvent::DefaultDeltasPerStep)
            return;
        const int step = std::exchange(turned, 0) < 0 ? 1 : -1;
        pages.turnTo(std::clamp(pages.current() + step, 0, pages.pageCount() - 1));
    }

private:
    PageView &pages;
    int turned = 0;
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
    static const auto open = modules::function<decltype(openPdfFile)>("app_common_pdf", "openPdfFile");
    document.reset(open ? open(fileName) : nullptr);
    if (!document) {
        (new XGNoDataView("nodata_document", text("document.unreadable")))->cover(this);
        return emit foundUnreadable();
    }

    auto *pages = new PageView(this, Qt::Vertical);
    pages->pageCount = [this] { return document->pageCount(); };
    pages->makePage = [=, this](int page) { return new Leaf(document->makePage(page), *pages); };
    place(pages, [this] { return rect().adjusted(0, 0, 0, -footHeight); });
    pages->reload();

    const auto foot = [this](Qt::Alignment side) {
        auto *label = new Label({}, {.size = 12, .colour = theme::faint, .alignment = side | Qt::AlignVCenter}, this);
        place(label, [this] { return rect().adjusted(theme::margin, height() - footHeight, -theme::margin, 0); });
        return label;
    };
    foot(Qt::AlignLeft)->setText(note);
    const auto count = [this, number = foot(note.isEmpty() ? Qt::AlignHCenter : Qt::AlignRight)](int page) {
        number->setText(QString("%1 / %2").arg(page + 1).arg(document->pageCount()));
    };
    connect(pages, &PageView::turned, this, count);
    count(0);
}
