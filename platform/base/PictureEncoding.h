#pragma once

// For whoever links Qt Gui. This room does not, so all of it stands in the header.

#include <QBuffer>
#include <QImage>
#include <QPainter>

/// In a JPEG or on a dark ground, what is transparent would turn black, and take black writing with it.
[[nodiscard]] inline QImage onWhite(const QImage &picture)
{
    if (!picture.hasAlphaChannel())
        return picture;
    QImage flat(picture.size(), QImage::Format_RGB32);
    flat.fill(Qt::white);
    QPainter(&flat).drawImage(flat.rect(), picture);
    return flat;
}

/// The picture as the bytes of a JPEG file, on white where it is clear; empty when that fails.
[[nodiscard]] inline QByteArray jpegOf(const QImage &picture, int quality)
{
    QBuffer file;
    return onWhite(picture).save(&file, "JPEG", quality) ? file.data() : QByteArray();
}
