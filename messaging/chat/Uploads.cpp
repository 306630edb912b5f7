#include "messaging/chat/Uploads.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/message/CPMessagePool.h"
#include "platform/base/Folders.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QTemporaryFile>

namespace uploads {
namespace {

void moveInto(const QString &folder, CPChatFile &file)
{
    const QFileInfo source(file.localPath);
    if (!source.isFile() || source.path() == folder)
        return;
    const QString target = folder + "/" + source.fileName();
    if (QFile::rename(file.localPath, target))
        file.localPath = target;
}

// The work on one body of a message.
struct Upload {
    CPOutcome body(CPMessageBody &body) const;
    CPOutcome attachment(CPChatFile &file) const;
    CPOutcome send(CPChatFile &file, FileTransfer transfer) const;

    const CPMessage &message;
    ICPChatCryptor &cryptor;
    CPChatProgressAdapter progress;
    std::stop_source end;
};

CPOutcome Upload::body(CPMessageBody &body) const
{
    CPChatFile *file = fileOf(body);
    // One that lies on the file server only is sent by its address.
    if (!file || (file->localPath.isEmpty() && !file->remotePath.isEmpty()))
        return {};
    CPChatImage *thumbnail = thumbnailOf(body);
    if (auto *image = std::get_if<CPImageMessageBody>(&body)) {
        image->saveOptimizedImageToDisk();
        // The server makes the thumbnail of a picture that it can read.
        if (message.requireEncryption())
            thumbnail->saveOptimizedImageToDisk();
        else
            thumbnail = nullptr;
    }
    if (thumbnail && !thumbnail->localPath.isEmpty()) {
        if (const CPOutcome error = send(*thumbnail, {}))
            return error;
    }
    return attachment(*file);
}

CPOutcome Upload::attachment(CPChatFile &file) const
{
    progress.setProgress(0);
    bool isTold = false;
    const auto report = [&](qint64 sent, qint64 total) {
        if (!std::exchange(isTold, isTold || sent == total))
            progress.setBytes(sent, total);
    };
    const CPOutcome error = send(file, {.localPath = {}, .progress = report});
    if (!isTold)
        progress.setProgress(error ? 0 : 1);
    return error;
}

CPOutcome Upload::send(CPChatFile &file, FileTransfer transfer) const
{
    transfer.localPath = file.localPath;
    transfer.cancel = end.get_token();
    transfer.progress = [this, tell = std::move(transfer.progress)](qint64 sent, qint64 total) {
        if (!CPMessagePool::messageWithMessageId(message.messageId()))
            end.request_stop();
        if (tell)
            tell(sent, total);
    };
    QTemporaryFile enciphered(folders::temporary() + "/upload");
    if (message.requireEncryption()) {
        QFile plain(file.localPath);
        if (file.localPath.isEmpty() || !plain.open(QIODevice::ReadOnly))
            return errors::AttachmentNotFound;
        if (!enciphered.open() || !cryptor.encryptFile(plain, enciphered, message) || !enciphered.flush())
            return errors::MessageSendFailed;
        transfer.localPath = enciphered.fileName();
    }

    const QString appkey = CPConfigManager::shareManager().urlAppkey();
    const RestReply reply = XDHttpManager::uploadWithApiAfterServerAddress(
        {.path = appkey.isEmpty() ? appkey : appkey + "/chatfiles"}, transfer);
    if (reply.error)
        return reply.error;
    const QJsonObject entity = reply.lastEntity();
    const QString uri = reply.body["uri"].toString(), uuid = entity["uuid"].toString();
    if (uri.isEmpty() || uuid.isEmpty())
        return errors::MessageSendFailed;
    file.remotePath = uri + "/" + uuid;
    file.secretKey = entity["share-secret"].toString();
    return {};
}

}

void adjustMessageDirectoryForSendMessage(CPMessage &message)
{
    CPMessageBodies bodies = message.messageBodies();
    for (CPMessageBody &body : bodies)
        for (CPChatFile *file : filesOf(body))
            moveInto(DirectoryUtils::chatDirForChatter({message.to(), message.messageType()}), *file);
    message.messageBodies = bodies;
}

CPOutcome uploadMessage(const CPMessagePtr &message, const CPChatProgress &progress, ICPChatCryptor &cryptor,
                        const std::stop_token &cancel)
{
    CPMessageBodies bodies = message->messageBodies();
    CPOutcome error;
    std::stop_source end;
    const std::stop_callback cancelled(cancel, [&] { end.request_stop(); });
    for (int i = 0; i < bodies.size() && !error; ++i)
        error = Upload{*message, cryptor, {progress, message, i}, end}.body(bodies[i]);
    // Also after a failure: a picture that was made smaller is not to be made so again.
    if (bodies != message->messageBodies()) {
        message->messageBodies = bodies;
        message->updateMessageBodiesToDB();
    }
    return error;
}

}
