#pragma once

#include <QImage>

/// In a JPEG or on a dark ground, what is transparent would turn black, and take black writing with it. Texts in the
/// file, such as the place where a photo was taken, would go into the JPEG: they are left out.
[[nodiscard]] QImage onWhite(const QImage &picture);

/// The size with no more pixels than that, its shape kept. Whoever bounds the sides instead makes a screenshot of many
/// pages too narrow to be read.
[[nodiscard]] QSize reduced(QSizeF size, double mostPixels);

/// The picture as the bytes of a JPEG file, on white where it is clear; empty when that fails.
[[nodiscard]] QByteArray jpegOf(const QImage &picture, int quality);
