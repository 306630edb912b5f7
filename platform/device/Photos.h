#pragma once

#include <QImage>
#include <QObject>

#include <functional>

/// Photos from this machine's camera and from its disk, for somebody within a screen. What was taken or chosen comes
/// later, once, and only while the asker lives; a student who leaves without a photo is not reported.
namespace photos {

/// Opens the camera; without one, the student chooses a picture file.
void take(QObject *asker, std::function<void(const QImage &)> taken);

/// Lets the student choose pictures from the disk, at most so many. Answers the dialog, which ends when it closes, or
/// with the asker. A receiver that outlives the asker gets what was chosen all the same.
QObject *choose(QObject *asker, int most, std::function<void(const QList<QImage> &)> chosen,
                const QObject *receiver = nullptr);

}
