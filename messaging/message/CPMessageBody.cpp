#include "messaging/message/CPMessageBody.h"

#include "messaging/core/CPLogServer.h"
#include "messaging/util/DirectoryUtils.h"
#include "messaging/util/Picture.h"
#include "messaging/util/Video.h"

#include <QDateTime>
#include <QFileInfo>
#include <QRegularExpression>
#include <QSaveFile>

namespace {

constexpr QSizeF imageThumbnailBound(160, 270);
constexpr QSizeF videoThumbnailBound(120, 90);

QString newPath(const QString &extension)
{
    const QString path = DirectoryUtils::chatBufferDir() + "/" + DirectoryUtils::generateTrimmedUUID() + "_"
        + QString::number(QDateTime::currentMSecsSinceEpoch());
    return extension.isEmpty() ? path : path + "." + extension;
}

/// A file that lies among those that wait to be sent is ours already and is only renamed.
bool take(const QString &source, const QString &target)
{
    const bool ours = QFileInfo(source).absolutePath() == QFileInfo(target).absolutePath();
    return ours ? QFile::rename(source, target) : QFile::copy(source, target);
}

}

CPChatFile::CPChatFile(const QString &path, const QString &displayName) : displayName(displayName)
{
    const QFileInfo source(path);
    if (!source.isFile())
        return;
    const QString target = newPath(source.suffix());
    if (!take(path, target)) {
        qCCritical(chirpa, "file not found:%s", qPrintable(source.fileName()));
        return;
    }
    localPath = target;
    fileLength = QFileInfo(target).size();
}

CPChatFile::CPChatFile(const QByteArray &data, const QString &displayName, const QString &extension)
    : displayName(displayName)
{
    QSaveFile file(newPath(extension));
    if (!file.open(QIODevice::WriteOnly) || file.write(data) != data.size() || !file.commit()) {
        qCCritical(chirpa, "can't write an attachment: %s", qPrintable(file.errorString()));
        return;
    }
    localPath = file.fileName();
    fileLength = data.size();
}

QString CPChatFile::uuid() const { return DirectoryUtils::lastComponent(remotePath); }

CPChatImage::CPChatImage(const QString &path, const QString &displayName)
    : CPChatFile(path, displayName), size(picture::sizeOf(localPath))
{
}

CPChatImage::CPChatImage(const QImage &picture, const QString &displayName)
{
    this->displayName = displayName;
    const QString path = newPath("jpg");
    if (!picture::saveJpeg(picture, path))
        return;
    localPath = path;
    fileLength = QFileInfo(path).size();
    size = picture::sizeOf(path);
}

void CPChatImage::saveOptimizedImageToDisk()
{
    // A second sending of the same message must not shrink its picture again.
    const double part = std::exchange(compressionQuality, 0);
    if (part <= 0 || !picture::shrinkFile(localPath, part))
        return;
    fileLength = QFileInfo(localPath).size();
    size = picture::sizeOf(localPath);
}

CPTextMessageBody::CPTextMessageBody(const QString &text) : text(text)
{
    static const QRegularExpression controls(R"([\x00-\x08\x0B\x0C\x0E-\x1F])");
    this->text.remove(controls);
}

CPImageMessageBody::CPImageMessageBody(const CPChatImage &image) : CPChatImage(image)
{
    const QImage small = picture::read(localPath, imageThumbnailBound);
    if (!small.isNull())
        thumbnailImage = CPChatImage(small, "thumbnail_" + displayName);
}

CPVideoMessageBody::CPVideoMessageBody(const QString &path, const QString &displayName) : CPChatFile(path, displayName)
{
    if (localPath.isEmpty())
        return;
    const VideoFacts video = readVideo(localPath);
    duration = video.seconds;
    if (video.firstFrame.isNull())
        return;
    const QImage small = picture::fitted(video.firstFrame, videoThumbnailBound);
    thumbnailImage = CPChatImage(small, "coverImage");
    size = small.size();
}

CPChatFile *fileOf(CPMessageBody &body)
{
    return std::visit([](auto &kind) -> CPChatFile * {
        if constexpr (std::is_convertible_v<decltype(&kind), CPChatFile *>)
            return &kind;
        else
            return nullptr;
    }, body);
}

CPChatImage *thumbnailOf(CPMessageBody &body)
{
    if (auto *image = std::get_if<CPImageMessageBody>(&body))
        return &image->thumbnailImage;
    if (auto *video = std::get_if<CPVideoMessageBody>(&body))
        return &video->thumbnailImage;
    return nullptr;
}

QList<CPChatFile *> filesOf(CPMessageBody &body)
{
    QList<CPChatFile *> files{fileOf(body), thumbnailOf(body)};
    files.removeAll(nullptr);
    return files;
}
