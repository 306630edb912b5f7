#include "messaging/message/Picture.h"

#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Folders.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/pictures/PictureFile.h"

#include <cmath>

namespace picture {
namespace {

constexpr double mostPixels = 3840.0 * 3840.0;

// A side of 67.5 becomes 68; the small step back keeps 160.0000001 from becoming 161.
QSize whole(const QSizeF &size) { return {int(std::ceil(size.width() - 1e-6)), int(std::ceil(size.height() - 1e-6))}; }

double allowedScale(const QSizeF &size, double part)
{
    return std::min(part > 0 ? part : 1, std::sqrt(mostPixels / (size.width() * size.height())));
}

bool write(const QImage &image, const QString &path, double scale)
{
    const QByteArray jpeg = jpegOf(image, qRound(scale * 50));
    return !jpeg.isEmpty() && folders::writeFile(path, jpeg);
}

}

QSizeF fitted(const QSizeF &size, const QSizeF &bound)
{
    if (size.isEmpty())
        return {0, 0};
    if (size.width() <= bound.width() && size.height() <= bound.height())
        return size;
    return size * std::min(bound.width() / size.width(), bound.height() / size.height());
}

QSizeF sizeOf(const QString &path) { return PictureFile::at(path).size(); }

QImage fitted(const QImage &image, const QSizeF &bound)
{
    return image.scaled(whole(fitted(QSizeF(image.size()), bound)), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage read(const QString &path, const QSizeF &bound)
{
    const PictureFile file = PictureFile::at(path);
    return file.read(whole(fitted(QSizeF(file.size()), bound)));
}

QImage decoded(const QByteArray &data)
{
    const PictureFile file(data);
    const QSizeF size = file.size();
    return file.read(whole(size * allowedScale(size, 1)));
}

QImage optimizeImageForJPEG(const QImage &image) { return fitted(image, {960, 720}); }

bool saveImage(const QImage &image, const QString &path, double part)
{
    const double scale = allowedScale(image.size(), part);
    const QSize size = (QSizeF(image.size()) * scale).toSize();
    return write(image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation), path, scale);
}

bool shrinkFile(const QString &path, double part)
{
    const QSizeF size = sizeOf(path);
    const double scale = allowedScale(size, part);
    return write(read(path, size * scale), path, scale);
}

QString saveImageToDisk(const QImage &image, const QString &fileName)
{
    const QString path = DirectoryUtils::cacheDirectory() + "/" + DirectoryUtils::safeName(fileName);
    return saveImage(image, path, 0.6) ? path : QString();
}

}
