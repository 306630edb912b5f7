#pragma once

#include <QImage>

/// What a message tells of a video before it is played.
struct VideoFacts {
    QImage firstFrame;
    qint64 seconds = 0;
};

/// The frame is null and the length 0 when the file holds no video that can be read.
[[nodiscard]] VideoFacts readVideo(const QString &path);

/// What does the reading, in the module messaging/video.
extern "C" VideoFacts readVideoFile(const QString &path);
