#pragma once

#include "classroom/ui/media/images.h"

#include <QObject>

/// Makes an image of each decoded picture of a shared desktop.
class BKDesktopShareRender : public QObject
{
    Q_OBJECT

public:
    /// Takes RGB24 without gaps, top row first, on any thread.
    void renderDesktopShare(media::ByteSpan pixels, int width, int height)
    {
        emit renderDesktopShareFrame(imageOfRgb(pixels, width, height));
    }

signals:
    /// Null when the bytes were too few for the size.
    void renderDesktopShareFrame(const QImage &image);
};
