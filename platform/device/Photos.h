#pragma once

#include <QImage>

#include <functional>

/// Photos from this machine's camera and from its disk.
namespace photos {

[[nodiscard]] bool hasCamera();

/// Opens the camera over the window, or, without one, lets the student choose a picture file. Not called when the
/// student leaves without a photo, nor once the asker is gone.
void take(QObject *asker, std::function<void(const QImage &)> taken);

/// Lets the student choose picture files, at most so many.
void choose(QObject *asker, int most, std::function<void(const QList<QImage> &)> chosen);

}
