#pragma once

#include <QImage>

/// In a JPEG or on a dark ground, what is transparent would turn black, and take black writing with it.
[[nodiscard]] QImage onWhite(const QImage &picture);

/// The picture as the bytes of a JPEG file, on white where it is clear; empty when that fails.
[[nodiscard]] QByteArray jpegOf(const QImage &picture, int quality);
