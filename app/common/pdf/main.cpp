#include "app/common/pdf/Sheet.h"

#include <QImage>
#include <QPdfDocument>

#include <cstdio>
#include <span>

// tovani-page FILE PAGE WIDTH HEIGHT: prints one page of a PDF file, as large as this room allows. What reads a PDF
// cannot be interrupted, and a stranger's may keep it busy for ever; this program can be ended.
int main(int argc, char **argv)
{
    QPdfDocument document;
    if (argc != 5 || document.load(QFile::decodeName(argv[1])) != QPdfDocument::Error::None)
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
