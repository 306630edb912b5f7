#include "platform/pictures/PictureEncoding.h"

#include <QBuffer>
#include <QPainter>

QImage onWhite(const QImage &picture)
{
    if (!picture.hasAlphaChannel())
        return picture;
    QImage flat(picture.size(), QImage::Format_RGB32);
    flat.fill(Qt::white);
    QPainter(&flat).drawImage(flat.rect(), picture);
    return flat;
}

QByteArray jpegOf(const QImage &picture, int quality)
{
    QBuffer file;
    return onWhite(picture).save(&file, "JPEG", quality) ? file.data() : QByteArray();
}
