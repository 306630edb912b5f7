#include "app/common/utils/ImageScaling.h"

namespace {

QImage centred(const QImage &image, QSize size, Qt::AspectRatioMode mode)
{
    const QImage scaled = image.scaled(size, mode, Qt::SmoothTransformation).convertedTo(QImage::Format_ARGB32);
    const QSize over = scaled.size() - size;
    return scaled.copy({QPoint(over.width() / 2, over.height() / 2), size}); // clear beyond the image's edges
}

}

QImage imageByScalingProportionallyToSize(const QImage &image, QSize size)
{
    return centred(image, size, Qt::KeepAspectRatio);
}

QImage imageByScalingProportionallyToMinimumSize(const QImage &image, QSize size)
{
    return centred(image, size, Qt::KeepAspectRatioByExpanding);
}
