#pragma once

#include <QImage>

/// A picture whose bytes somebody else chose: it was sent, fetched or picked from a disk. Whatever they say, they are
/// read within some seconds and some hundred megabytes, and open no other file. See onPictureThread() for where to read
/// it.
class PictureFile
{
public:
    explicit PictureFile(const QByteArray &file);
    [[nodiscard]] static PictureFile at(const QString &path);
    /// What the student has chosen himself may be a HEIC or AVIF, too, as phones take them. That takes a second, and a
    /// program that is started for it: no message and no portrait may ask for that.
    [[nodiscard]] static PictureFile chosenAt(const QString &path);

    /// As people see the picture. Empty unless it is a PNG, JPEG, GIF, WebP or BMP such as a camera or a scanner makes.
    [[nodiscard]] QSize size() const { return uprightSize; }

    /// The picture upright, and scaled to that size while it is read; null when that fails.
    [[nodiscard]] QImage read(QSize size) const;
    [[nodiscard]] QImage read() const { return read(size()); }
    /// The same, with no more pixels than that.
    [[nodiscard]] QImage readWithin(double mostPixels) const;

private:
    QByteArray bytes;
    QByteArray format;
    QSize uprightSize{0, 0};
    bool isTurned = false;
};
