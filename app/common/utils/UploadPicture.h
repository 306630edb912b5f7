#pragma once

#include <QImage>

/// The JPEG quality for uploading a picture of so many bytes as PNG: the larger, the coarser.
[[nodiscard]] int uploadQuality(qint64 bytes);

/// The picture as JPEG of that quality; empty when that fails. Too slow for the window's thread.
[[nodiscard]] QByteArray jpegForUpload(const QImage &picture);
