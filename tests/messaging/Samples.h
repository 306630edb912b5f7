#pragma once

#include "messaging/message/CPMessageBody.h"

#include <QFile>
#include <QImage>
#include <QTemporaryDir>

inline QImage plain(int width, int height)
{
    QImage image(width, height, QImage::Format_RGB32);
    image.fill(Qt::darkCyan);
    return image;
}

/// Frames without compression, one a second.
inline QByteArray grayVideo(int width, int height, int seconds, const QByteArray &pixelShape = "1:1")
{
    const QByteArray frame = "FRAME\n" + QByteArray(width * height * 3 / 2, char(128));
    return QString("YUV4MPEG2 W%1 H%2 F1:1 Ip A%3 C420jpeg\n").arg(width).arg(height).arg(pixelShape).toLatin1()
        + frame.repeated(seconds);
}

/// Answers the path; empty when the file could not be written.
inline QString saved(const QString &path, const QByteArray &bytes)
{
    QFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() ? path : QString();
}

/// One of each kind, in the order of the kinds.
inline CPMessageBodies sevenKinds()
{
    const QTemporaryDir picked;
    CPVoiceMessageBody voice(QByteArray("#!AMR\n"), "voice");
    voice.duration = 4;
    return {CPTextMessageBody("明天带 Homework"),
            CPImageMessageBody(CPChatImage(plain(640, 540), "photo")),
            CPVideoMessageBody(saved(picked.filePath("clip.y4m"), grayVideo(320, 180, 2)), "clip"),
            CPLocationMessageBody{31.2, 121.5, "The homework club"},
            voice,
            CPFileMessageBody(saved(picked.filePath("essay.txt"), "Once upon a time"), "essay.txt"),
            CPCommandMessageBody{"typing", {}}};
}
