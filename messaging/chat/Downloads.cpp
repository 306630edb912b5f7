#include "messaging/chat/Downloads.h"

#include "media/errorPage.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/Resuming.h"

#include <QFileInfo>
#include <QSaveFile>

namespace {

using Status = CPAttachmentDownloadStatus;

// More than ten minutes of a voice, or any small picture, take.
constexpr qint64 mostUnasked = 2 << 20;

// Files lie on whichever host of the service is in use, whatever host their sender names. An address without a
// path names none of them and gives nothing: no sender may have this machine call a host of the sender's choice.
QString onRestHost(const QString &url)
{
    const auto found = CPConfigManager::shareManager().servers.getHostWithType(ServerType::REST);
    const auto *host = std::get_if<CPHostModel>(&found);
    const qsizetype scheme = url.indexOf("://"), path = scheme < 0 ? -1 : url.indexOf('/', scheme + 3);
    if (path < 0)
        return {};
    return host ? host->serverPath() + url.mid(path) : url;
}

bool canBeFetched(const CPChatFile &file) { return !file.remotePath.isEmpty() && !file.localPath.isEmpty(); }

// A video whose sender names no small picture has none: the video itself would come in its place.
CPChatImage *smallPictureOf(CPMessageBody &body)
{
    const auto *video = std::get_if<CPVideoMessageBody>(&body);
    return video && video->thumbnailImage.remotePath == video->remotePath ? nullptr : thumbnailOf(body);
}

bool holdsErrorPage(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) && isErrorPage(file.peek(64).toStdString());
}

// What was downloaded goes away, or stays beside the file's place when it cannot be deciphered.
bool decipher(const QString &downloaded, const CPChatFile &file, const CPMessage &message, ICPChatCryptor &cryptor)
{
    QFile from(downloaded);
    QSaveFile to(file.localPath);
    const bool done = from.open(QIODevice::ReadOnly) && to.open(QIODevice::WriteOnly)
        && cryptor.decryptFile(from, to, message) && to.flush() && to.commit();
    QFile::remove(file.encipheredPath());
    if (done || !from.rename(file.encipheredPath()))
        from.remove();
    return done;
}

}

Downloads::Downloads(ChatCore &chat) : chat(chat) { pool.setMaxThreadCount(11); }

CPOutcome Downloads::fetchMessage(const CPMessagePtr &message, bool fullDownload, const CPChatProgress &progress)
{
    CPMessageBodies bodies = message ? message->messageBodies() : CPMessageBodies();
    if (bodies.isEmpty())
        return {};
    const std::stop_token session = chat.session();
    chat.conversations.saveMessageDownloadStatus(message, fullDownload, Status::Downloading);
    CPOutcome error;
    for (int i = 0; i < bodies.size() && !error; ++i) {
        if (const std::optional<Entry> entry = entryOnDemand(bodies[i], fullDownload)) {
            const CPChatProgressAdapter adapter{progress, message, i};
            error = transfer(*entry, adapter, session);
            adapter.setProgress(error ? 0 : 1);
        }
    }
    return settle(message, fullDownload, error);
}

std::optional<Downloads::Entry> Downloads::entryOnDemand(CPMessageBody &body, bool fullDownload)
{
    const CPChatFile *file = fullDownload ? fileOf(body) : smallPictureOf(body);
    if (!file || QFile::exists(file->localPath) || (!fullDownload && !canBeFetched(*file)))
        return {};
    Entry entry{*file, false, !fullDownload || messageBodyType(body) == CPMessageBodyType::Voice};
    entry.mayBeText = messageBodyType(body) == CPMessageBodyType::File;
    // A thumbnail without a secret of its own is the server's to make.
    if (const auto *image = std::get_if<CPImageMessageBody>(&body);
        image && !fullDownload && (file->secretKey.isEmpty() || file->secretKey == image->secretKey)) {
        entry.file.secretKey = image->secretKey;
        entry.isThumbsGeneratedOnServer = true;
    }
    return entry;
}

void Downloads::addMessageToDownloadQueue(const CPMessagePtr &message)
{
    pool.start([this, message, session = chat.session()] {
        if (session.stop_requested())
            return;
        chat.conversations.saveMessageDownloadStatus(message, false, Status::Downloading);
        emitLater(&chat, &ChatCore::didMessageAttachmentsStatusChanged, message, CPOutcome());
        const CPOutcome error = settle(message, false, downloadAutomatically(message, session));
        if (!error)
            emitLater(&chat, &ChatCore::didFetchingMessageAttachments, message, 1.f);
        emitLater(&chat, &ChatCore::didMessageAttachmentsStatusChanged, message, error);
    });
}

std::optional<Downloads::Entry> Downloads::automaticEntry(CPMessageBody &body, bool isEnciphered)
{
    const CPChatFile *file = messageBodyType(body) == CPMessageBodyType::Voice ? fileOf(body) : smallPictureOf(body);
    if (!file || !canBeFetched(*file))
        return {};
    Entry entry{*file, false, true};
    if (const auto *image = std::get_if<CPImageMessageBody>(&body); image && !isEnciphered) {
        entry.file.secretKey = image->secretKey;
        entry.isThumbsGeneratedOnServer = true;
    }
    return entry;
}

CPOutcome Downloads::downloadAutomatically(const CPMessagePtr &message, const std::stop_token &session)
{
    CPMessageBodies bodies = message->messageBodies();
    for (CPMessageBody &body : bodies) {
        const std::optional<Entry> entry = automaticEntry(body, message->isEncryptedOnServer());
        if (const CPOutcome error = entry ? transfer(*entry, {.message = message}, session) : CPOutcome())
            return error;
    }
    for (CPMessageBody &body : bodies) {
        const CPChatFile *shown = thumbnailOf(body) ? smallPictureOf(body) : fileOf(body);
        if (shown && !QFile::exists(shown->localPath))
            return errors::AttachmentNotFound;
    }
    return {};
}

CPOutcome Downloads::transfer(const Entry &entry, const CPChatProgressAdapter &progress, const std::stop_token &session)
{
    const CPChatFile &file = entry.file;
    const CPMessage &message = *progress.message;
    if (message.isOfAnotherAccount())
        return errors::NotLogin;
    if (!canBeFetched(file))
        return errors::AttachmentNotFound;
    RestRequest request{.path = onRestHost(file.remotePath)};
    // The secret is the sender's word: no line break of it may begin a header of its own.
    if (!file.secretKey.isEmpty())
        request.headers["share-secret"] = file.secretKey.toUtf8().simplified();
    if (entry.isThumbsGeneratedOnServer)
        request.headers["thumbnail"] = "true";

    // A file at the local path counts as downloaded, so nothing comes there that is not ready for use. What the student
    // has asked for goes on where it broke, unless somebody else is just fetching it.
    const resuming::Claim claim(file.partPath());
    const bool goesOn = !entry.isSmall && !entry.mayBeText && claim.isGranted();
    const QString aside =
        goesOn ? file.partPath() : QFileInfo(file.localPath).path() + "/" + DirectoryUtils::generateTrimmedUUID();
    std::stop_source end;
    const std::stop_callback leaving(session, [&] { end.request_stop(); });
    const auto report = [&](qint64 done, qint64 total) {
        if (entry.isSmall && std::max(done, total) > mostUnasked)
            end.request_stop();
        else
            progress.setBytes(done, total);
    };
    const CPOutcome error = XDHttpManager::downloadWithFullPath(request, {aside, report, end.get_token()}).error;
    const qint64 size = QFileInfo(aside).size();
    const bool isThere = !error && size > 0 && !(entry.isSmall && size > mostUnasked)
        && (entry.mayBeText || !holdsErrorPage(aside))
        && (message.isEncryptedOnServer() ? decipher(aside, file, message, *chat.chatCryptor())
                                          : QFile::rename(aside, file.localPath) || QFile::exists(file.localPath));
    if (!error || !goesOn || QFile::exists(file.localPath))
        QFile::remove(aside);
    // A message that was deleted meanwhile has taken its other files along.
    if (!DXDBManager::sharedInstance().messages.contains(message))
        std::ranges::for_each(file.places(), DirectoryUtils::removeAttachment);
    return error ? error : isThere ? CPOutcome() : errors::AttachmentDownloadFailure;
}

CPOutcome Downloads::settle(const CPMessagePtr &message, bool fullDownload, const CPOutcome &error)
{
    chat.conversations.saveMessageDownloadStatus(message, fullDownload, error ? Status::Failed : Status::Succeeded);
    return error;
}
