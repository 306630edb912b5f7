#pragma once

#include "media/conversions.h"

#include <QImage>

/// Between the engine's pictures and Qt's images. Nothing gives nothing.
QImage imageOf(const media::PictureView &picture, media::Range range);
media::Picture pictureOf(const QImage &image);
/// Of rows without gaps; null when the bytes are too few.
QImage imageOfRgb(media::ByteSpan pixels, int width, int height);
