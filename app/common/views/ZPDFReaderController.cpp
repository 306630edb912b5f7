#include "app/common/views/ZPDFReaderController.h"

#include "app/common/views/XGNoDataView.h"
#include "app/common/views/ZPDFView.h"
#include "platform/base/Texts.h"
#include "platform/ui/Layout.h"
#include "platform/ui/PageView.h"
#include "platform/ui/Theme.h"
#include "platform/ui/ZoomView.h"

ZPDFReaderController::ZPDFReaderController(const QString &titleText, const QString &fileName) : fileName(fileName)
{
    setTitle(titleText);
    setBackground(theme::background);
}

void ZPDFReaderController::viewDidLoad()
{
    const auto fill = [this](QWidget *view) {
        view->setParent(this);
        place(view, [this] { return rect(); });
    };
    if (document.load(fileName) != QPdfDocument::Error::None || document.pageCount() == 0)
        return fill(new XGNoDataView("nodata_wrong", text("document.unreadable")));

    renderer.setRenderMode(QPdfPageRenderer::RenderMode::MultiThreaded);
    renderer.setDocument(&document);
    auto *pages = new PageView;
    pages->pageCount = [this] { return document.pageCount(); };
    pages->makePage = [this](int page) { return new ZoomView(new ZPDFView(renderer, page)); };
    fill(pages);
    pages->reload();
}
