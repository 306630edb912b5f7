#pragma once

#include <QImage>
#include <QSizeF>

/// How pictures are made small before they are shown, stored or sent.
namespace picture {

/// The picture's size within the bound, its shape kept; a picture that fits keeps its size, one without an
/// area has none.
[[nodiscard]] QSizeF fitted(const QSizeF &size, const QSizeF &bound);
[[nodiscard]] QImage fitted(const QImage &image, const QSizeF &bound);

/// The size as people see the picture; empty when the file holds none.
[[nodiscard]] QSizeF sizeOf(const QString &path);

/// The picture of the file, upright and no larger than the bound; null when the file holds none.
[[nodiscard]] QImage read(const QString &path, const QSizeF &bound);

/// The picture of the bytes, upright and no larger than saveImage() keeps it; null when they hold none.
[[nodiscard]] QImage decoded(const QByteArray &data);

/// The picture within 960 x 720.
[[nodiscard]] QImage optimizeImageForJPEG(const QImage &image);

/// Writes a JPEG that keeps the given part of the picture's width and height (0: all), and never more than
/// 3840 x 3840 points. The file is replaced at once or not at all.
[[nodiscard]] bool saveImage(const QImage &image, const QString &path, double part = 1);

/// The same for a picture that lies in a file already.
[[nodiscard]] bool shrinkFile(const QString &path, double part);

/// Keeps a smaller copy among the cached pictures and answers its path; empty when it could not be written.
[[nodiscard]] QString saveImageToDisk(const QImage &image, const QString &fileName);

}
