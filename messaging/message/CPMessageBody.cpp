#include "messaging/message/CPMessageBody.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/Picture.h"
#include "messaging/message/Video.h"
#include "platform/base/Folders.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

constexpr QSizeF imageThumbnailBound(160, 270);
constexpr QSizeF videoThumbnailBound(120, 90);

QString newPath(const QString &extension)
{
    const QString path = DirectoryUtils::chatBufferDir() + "/"
        + DirectoryUtils::generateTimeBasedStringForString(DirectoryUtils::generateTrimmedUUID() + "_");
    return extension.isEmpty() ? path : path + "." + extension;
}

// A file that lies among those that wait to be sent is ours already and is only renamed.
bool take(const QString &source, const QString &target)
{
    const bool ours = QFileInfo(source).absolutePath() == QFileInfo(target).absolutePath();
    if (ours)
        return QFile::rename(source, target);
    // Like a saved file, a copy may be cut short by a full disk without a word.
    if (QFile::copy(source, target) && QFileInfo(target).size() == QFileInfo(source).size())
        return true;
    QFile::remove(target);
    return false;
}

void measure(CPChatImage &image)
{
    image.fileLength = QFileInfo(image.localPath).size();
    image.size = picture::sizeOf(image.localPath);
}

void keep(CPChatImage &image, const QImage &picture, const QString &path)
{
    if (!picture::saveImage(picture, path)) {
        qCCritical(chirpa, "can't write a picture");
        return;
    }
    image.localPath = path;
    measure(image);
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
    const QString path = newPath(extension);
    if (!folders::writeFile(path, data))
        return;
    localPath = path;
    fileLength = data.size();
}

QString CPVoiceMessageBody::playedPath() const
{
    const QFileInfo file(localPath);
    return file.path() + "/" + file.completeBaseName() + ".wav";
}

QString CPChatFile::uuid() const { return DirectoryUtils::lastComponent(remotePath); }

CPChatImage::CPChatImage(const QString &path, const QString &displayName)
    : CPChatFile(path, displayName), size(picture::sizeOf(localPath))
{
}

CPChatImage::CPChatImage(const QImage &picture, const QString &displayName)
{
    this->displayName = displayName;
    keep(*this, picture, newPath("jpg"));
}

CPChatImage::CPChatImage(const QByteArray &data, const QString &displayName)
    : CPChatImage(picture::decoded(data), displayName)
{
}

void CPChatImage::saveOptimizedImageToDisk()
{
    if (!picture::shrinkFile(localPath, compressionQuality))
        return;
    // A second sending of the same message must not shrink its picture again.
    compressionQuality = 1;
    measure(*this);
}

CPTextMessageBody::CPTextMessageBody(const QString &text) : text(text)
{
    static const QRegularExpression controls(R"([\x00-\x08\x0B\x0C\x0E-\x1F])");
    this->text.remove(controls);
}

CPImageMessageBody::CPImageMessageBody(const CPChatImage &image, const CPChatImage &thumbnail) : CPChatImage(image)
{
    if (!thumbnail.localPath.isEmpty() && thumbnail.localPath != localPath) {
        thumbnailImage = thumbnail;
        return;
    }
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
    if (video.firstFrame.isNull()) {
        qCCritical(chirpa, "thumbnailImageGenerationError no frame can be read");
        return;
    }
    const QImage small = picture::fitted(video.firstFrame, videoThumbnailBound);
    size = small.size();
    const QFileInfo file(localPath);
    thumbnailImage.displayName = "coverImage";
    keep(thumbnailImage, small, file.path() + "/thumbnail_" + file.completeBaseName() + ".jpg");
}

CPChatFile *fileOf(CPMessageBody &body)
{
    return std::visit(
        [](auto &kind) -> CPChatFile * {
            if constexpr (std::is_convertible_v<decltype(&kind), CPChatFile *>)
                return &kind;
            else
                return nullptr;
        },
        body);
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
