#include "platform/pictures/PictureEncoding.h"

#include <QBuffer>
#include <QColorSpace>
#include <QPainter>

#include <cmath>

QImage onWhite(const QImage &picture)
{
    if (!picture.hasAlphaChannel() && picture.textKeys().isEmpty())
        return picture;
    QImage flat(picture.size(), QImage::Format_RGB32);
    flat.fill(Qt::white);
    flat.setColorSpace(picture.colorSpace());
    QPainter(&flat).drawImage(flat.rect(), picture);
    return flat;
}

QSize reduced(QSizeF size, double mostPixels)
{
    const double scale = std::min(1., std::sqrt(mostPixels / (size.width() * size.height())));
    return (size * scale).toSize().expandedTo({1, 1});
}

QByteArray jpegOf(const QImage &picture, int quality)
{
    QBuffer file;
    return onWhite(picture).save(&file, "JPEG", quality) ? file.data() : QByteArray();
}
