#include "app/common/pdf/Sheet.h"

#include <QImage>
#include <QPainter>
#include <QPdfDocument>

#include <cstdio>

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

    const QImage drawn = document.render(page, size);
    if (drawn.isNull())
        return 1;
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter(&picture).drawImage(0, 0, drawn);
    const auto length = std::size_t(picture.sizeInBytes());
    return std::fwrite(picture.constBits(), 1, length, stdout) == length && std::fflush(stdout) == 0 ? 0 : 1;
}
