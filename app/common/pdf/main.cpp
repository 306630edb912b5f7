#include "app/common/pdf/Sheet.h"

#include <QBuffer>
#include <QFile>
#include <QImage>
#include <QPdfDocument>

#define POINTERHOLDER_TRANSITION 4 // the library wants to be told that its old pointers are not used
#include <qpdf/QPDFAcroFormDocumentHelper.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

#include <cstdio>
#include <span>

namespace {

// QPdfDocument draws notes and marks, but no fields of forms: what is filled in becomes part of the page. Empty when
// there are none.
QByteArray withFields(const char *file)
try {
    QPDF document;
    document.setSuppressWarnings(true);
    document.processFile(file);
    QPDFAcroFormDocumentHelper forms(document);
    if (!forms.hasAcroForm())
        return {};
    forms.generateAppearancesIfNeeded();
    QPDFPageDocumentHelper(document).flattenAnnotations(0, an_invisible | an_hidden | an_no_view);
    QPDFWriter writer(document);
    writer.setOutputMemory();
    writer.write();
    const auto written = writer.getBufferSharedPointer();
    return {reinterpret_cast<const char *>(written->getBuffer()), qsizetype(written->getSize())};
} catch (const std::exception &) {
    return {}; // a damaged document may still have pages to show
}

}

// tovani-page FILE PAGE WIDTH HEIGHT: prints one page of a PDF file, as large as this room allows. What reads a PDF
// cannot be interrupted, and a stranger's may keep it busy for ever; this program can be ended.
int main(int argc, char **argv)
{
    if (argc != 5)
        return 1;
    QPdfDocument document;
    QByteArray filledIn = withFields(argv[1]);
    QBuffer form(&filledIn);
    if (!filledIn.isEmpty() && form.open(QIODevice::ReadOnly))
        document.load(&form);
    else
        document.load(QFile::decodeName(argv[1]));
    if (document.error() != QPdfDocument::Error::None)
        return 1;
    const int page = std::atoi(argv[2]);
    const QSize room(std::atoi(argv[3]), std::atoi(argv[4]));
    const QSize size = document.pagePointSize(page).scaled(room, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
    const Sheet sheet{document.pageCount(), size.width(), size.height()};
    std::fwrite(&sheet, sizeof sheet, 1, stdout);
    std::fflush(stdout);

    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    QImage picture = document.render(page, size, options);
    // It is drawn on nothing, and shown on white. A QPainter would take as long to begin as the page takes to draw.
    const std::span points(reinterpret_cast<QRgb *>(picture.bits()), std::size_t(picture.sizeInBytes()) / sizeof(QRgb));
    for (QRgb &point : points) {
        const int alpha = qAlpha(point), white = 255 - alpha;
        point = qRgb(qRed(point) * alpha / 255 + white, qGreen(point) * alpha / 255 + white,
                     qBlue(point) * alpha / 255 + white);
    }
    const bool isWhole = std::fwrite(points.data(), sizeof(QRgb), points.size(), stdout) == points.size();
    return isWhole && !points.empty() && std::fflush(stdout) == 0 ? 0 : 1;
}
