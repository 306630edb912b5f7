#include "app/common/pdf/PdfFile.h"

#include "app/common/pdf/ZPDFView.h"

#include <QPdfDocument>

namespace {

class OpenFile : public PdfFile
{
public:
    explicit OpenFile(const QString &path)
    {
        isReadable = document.load(path) == QPdfDocument::Error::None;
        renderer.setRenderMode(QPdfPageRenderer::RenderMode::MultiThreaded);
        renderer.setDocument(&document);
    }

    int pageCount() const override { return isReadable ? document.pageCount() : 0; }
    QWidget *makePage(int page) override { return new ZPDFView(renderer, page); }

private:
    bool isReadable;
    QPdfDocument document;
    QPdfPageRenderer renderer;
};

}

Q_DECL_EXPORT PdfFile *openPdfFile(const QString &path)
{
    auto file = std::make_unique<OpenFile>(path);
    return file->pageCount() > 0 ? file.release() : nullptr;
}
