#pragma once

#include <QImage>

// Pictures of exactly the size that is asked for, clear where the image does not reach. To cut, stretch or turn an
// image, QImage has copy(), scaled() and transformed().

/// The whole image, in the middle.
QImage imageByScalingProportionallyToSize(const QImage &image, QSize size);

/// The middle of the image, covering all.
QImage imageByScalingProportionallyToMinimumSize(const QImage &image, QSize size);
