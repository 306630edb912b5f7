#include "app/common/pdf/ZPDFView.h"

#include <QPainter>

namespace {

constexpr int patience = 100; // milliseconds without a change while the student zooms

}

ZPDFView::ZPDFView(QPdfPageRenderer &renderer, int pageNO) : renderer(renderer), pageNO(pageNO)
{
    drawing.setSingleShot(true);
    connect(&drawing, &QTimer::timeout, this,
            [this] { request = this->renderer.requestPage(this->pageNO, paper().size() * devicePixelRatioF()); });
    connect(&renderer, &QPdfPageRenderer::pageRendered, this,
            [this](int, QSize, const QImage &image, QPdfDocumentRenderOptions, quint64 id) {
                if (id != request)
                    return;
                page = image;
                update();
            });
}

QRect ZPDFView::paper() const
{
    QRect place({}, renderer.document()->pagePointSize(pageNO).scaled(size(), Qt::KeepAspectRatio).toSize());
    place.moveCenter(rect().center());
    return place;
}

void ZPDFView::resizeEvent(QResizeEvent *) { drawing.start(page.isNull() ? 0 : patience); }

void ZPDFView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.fillRect(paper(), Qt::white);
    painter.drawImage(paper(), page);
}
