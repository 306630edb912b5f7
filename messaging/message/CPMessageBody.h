#pragma once

#include <QImage>
#include <QJsonArray>
#include <QList>
#include <QSizeF>
#include <QString>

#include <variant>

enum class CPAttachmentDownloadStatus { Downloading, Succeeded, Failed, Pending };

/// A file of a message: its copy on this device and its copy on the file server.
struct CPChatFile {
    CPChatFile() = default;

    /// Takes a copy of the file into the folder of files that wait to be sent. Without a file there is no local path.
    CPChatFile(const QString &path, const QString &displayName);
    CPChatFile(const QByteArray &data, const QString &displayName, const QString &extension = {});

    /// The file server's name for the file.
    QString uuid() const;
    /// Where a download stays that could not be deciphered.
    QString encipheredPath() const { return localPath + ".enciphered"; }
    /// What a download has brought that is not over, or broke.
    QString partPath() const { return localPath + ".part"; }
    /// All that may lie on this device of it.
    QStringList places() const { return {localPath, encipheredPath(), partPath()}; }

    QString displayName;
    QString localPath;
    qint64 fileLength = 0;
    QString remotePath;
    QString secretKey;
    CPAttachmentDownloadStatus attachmentDownloadStatus = CPAttachmentDownloadStatus::Downloading;

    bool operator==(const CPChatFile &) const = default;
};

struct CPChatImage : CPChatFile {
    CPChatImage() = default;
    CPChatImage(const QString &path, const QString &displayName);

    /// These two keep the picture as a JPEG, whatever it was.
    CPChatImage(const QImage &picture, const QString &displayName);
    CPChatImage(const QByteArray &data, const QString &displayName);

    /// Makes the file ready for upload: a JPEG with that part of the picture's width and height which
    /// compressionQuality names. Only the first time shrinks it.
    void saveOptimizedImageToDisk();

    QSizeF size{0, 0};
    double compressionQuality = 1;

    bool operator==(const CPChatImage &) const = default;
};

struct CPTextMessageBody {
    CPTextMessageBody() = default;

    /// Control characters, which the link cannot carry, are left out.
    explicit CPTextMessageBody(const QString &text);

    QString text;

    bool operator==(const CPTextMessageBody &) const = default;
};

/// The picture itself, and the small one that the chat shows.
struct CPImageMessageBody : CPChatImage {
    CPImageMessageBody() = default;

    /// Makes a thumbnail unless one with a file of its own is given.
    explicit CPImageMessageBody(const CPChatImage &image, const CPChatImage &thumbnail = {});

    CPChatImage thumbnailImage;

    bool operator==(const CPImageMessageBody &) const = default;
};

struct CPVideoMessageBody : CPChatFile {
    CPVideoMessageBody() = default;

    /// Takes thumbnail, size and length from the video.
    CPVideoMessageBody(const QString &path, const QString &displayName);
    /// Leaves them to the caller.
    CPVideoMessageBody(const QByteArray &data, const QString &displayName) : CPChatFile(data, displayName) {}

    qint64 duration = 0;
    QSizeF size{0, 0};
    CPChatImage thumbnailImage;

    bool operator==(const CPVideoMessageBody &) const = default;
};

struct CPLocationMessageBody {
    double latitude = 0;
    double longitude = 0;
    QString address;

    bool operator==(const CPLocationMessageBody &) const = default;
};

struct CPVoiceMessageBody : CPChatFile {
    CPVoiceMessageBody() = default;
    CPVoiceMessageBody(const QString &path, const QString &displayName) : CPChatFile(path, displayName) {}
    CPVoiceMessageBody(const QByteArray &data, const QString &displayName) : CPChatFile(data, displayName, "amr") {}

    /// Where whoever has played it left its sound.
    QString playedPath() const;

    /// In whole seconds, as the recorder tells it.
    qint64 duration = 0;

    bool operator==(const CPVoiceMessageBody &) const = default;
};

/// A type of its own, so that a picture or another file never becomes a file message by accident.
struct CPFileMessageBody : CPChatFile {
    using CPChatFile::CPChatFile;
    explicit CPFileMessageBody(const CPChatFile &file) : CPChatFile(file) {}

    bool operator==(const CPFileMessageBody &) const = default;
};

struct CPCommandMessageBody {
    QString action = "chirpa cmd chat";
    QJsonArray params;

    bool operator==(const CPCommandMessageBody &) const = default;
};

/// One piece of a message's content. The order of the kinds gives them their numbers.
using CPMessageBody = std::variant<CPTextMessageBody, CPImageMessageBody, CPVideoMessageBody, CPLocationMessageBody,
                                   CPVoiceMessageBody, CPFileMessageBody, CPCommandMessageBody>;
using CPMessageBodies = QList<CPMessageBody>;

/// Stored messages are found by these numbers.
enum class CPMessageBodyType { Text = 1, Image, Video, Location, Voice, File, Command };

inline CPMessageBodyType messageBodyType(const CPMessageBody &body) { return CPMessageBodyType(body.index() + 1); }

/// The body's file and the small picture that stands for it; null for kinds without one.
CPChatFile *fileOf(CPMessageBody &body);
CPChatImage *thumbnailOf(CPMessageBody &body);

/// Both of them, as far as the kind has them.
QList<CPChatFile *> filesOf(CPMessageBody &body);
