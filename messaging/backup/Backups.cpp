/*
 * Runs a backup or a restore on a worker and reports its stages. A call claims the single slot in
 * "running", the worker runs backUp() or restore() with a Job, and start() then frees the slot and
 * tells the last status. The record in the push options links the two: a backup writes the
 * addresses, size and time of its parts there, and a restore reads them. Cancelling and leaving
 * the account both act through one stop state, which the steps check as they go.
 */
#include "messaging/backup/Backups.h"

#include "messaging/backup/BackupArchive.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/XDHttpManager.h"
#include "platform/base/Background.h"

#include <QFileInfo>

namespace {

constexpr qint64 sevenDays = 7 * 24 * 60 * 60;
// What a step answers that was cancelled; nobody is told of it.
constexpr const CPErrorKind &cancelled = errors::TooManyOperationsCancelled;

// The counterpart of the join(',') in backUp(). An empty record gives an empty list, which means
// that there is no backup.
QStringList remotePartsOf(const CPPushNotificationOptions &record)
{
    return record.backupPaths.split(',', Qt::SkipEmptyParts);
}

// Parts that stay behind cost the service some room, and nobody anything else.
void asyncDeleteBackupsWithPaths(const QStringList &addresses)
{
    // The addresses are copied because the caller does not wait. Replies are ignored.
    workerPool()->start([addresses] {
        for (const QString &address : addresses)
            (void)XDHttpManager::httpWithFullPath({.path = address, .method = RestRequest::Method::Delete});
    });
}

// Its address, or why it has none.
std::variant<QString, CPError> uploadPart(const QString &path, const std::stop_token &stop)
{
    const RestReply reply = XDHttpManager::uploadWithApiAfterServerAddress(
        {.path = CPConfigManager::shareManager().urlAppkey() + "/chatfiles"}, {.localPath = path, .cancel = stop});
    const QString uri = reply.body["uri"].toString(), uuid = reply.lastEntity()["uuid"].toString();
    // A reply without an error can still lack the address, and then counts as a failed request.
    if (reply.error || uri.isEmpty() || uuid.isEmpty())
        return reply.error.value_or(errors::RequestFailed);
    return uri + "/" + uuid;
}

}

// What one run needs, copied into the worker's task. The account is the one at the time of the
// call, even if another signs in before the work is done.
template <typename Status>
struct Backups::Job {
    // Tells of the next stage, unless the job is cancelled.
    bool enters(Status stage) const
    {
        if (!stop.stop_requested())
            tell(stage);
        // Asked again, because a cancel may have come while the stage was being told.
        return !stop.stop_requested();
    }

    void tell(Status status, const CPOutcome &error = {}) const
    {
        if (report)
            report(status, error);
    }

    void hasMoved(qint64 bytes, qint64 total) const
    {
        // The total may be zero or, coming from the record, smaller than what arrives. The divisor
        // is therefore at least 1 and the result at most 1: 0 of 0 gives 0, and 12 of 10 gives 1.
        if (progress)
            progress(std::min(1.f, float(bytes) / std::max<qint64>(total, 1)));
    }

    QString account;
    std::stop_token stop;
    Progress progress;
    Report<Status> report;
};

void Backups::asyncBackupMessagesWithProgress(Progress progress, Report<CPBackupStatus> report)
{
    start(CPBackupOptions::Backup, progress, report, &Backups::backUp);
}

void Backups::asyncRestoreBackupsWithProgress(Progress progress, Report<CPRestoreStatus> report)
{
    start(CPBackupOptions::Restore, progress, report, &Backups::restore);
}

// The turn is taken within the call, so that a cancel right after it is not too early.
template <typename Status>
void Backups::start(CPBackupOptions::Type type, Progress progress, Report<Status> report,
                    CPOutcome (Backups::*work)(const Job<Status> &))
{
    // Copies of a stop source share one state, so the copy in "running", the one in the task and
    // the token in the job all belong together.
    const CPBackupOptions options{type};
    const Job<Status> job{CPConfigManager::shareManager().loginAccount(), options.cancel.get_token(), progress, report};
    const CPOutcome refusal = claim(options, job.account);
    workerPool()->start([=, this, session = chat.session(), cancel = options.cancel] {
        // A refusal is told from the worker too, like any other result. It must return before the
        // slot is cleared, since that belongs to the other job.
        if (refusal)
            return job.tell(Status::Failed, refusal);
        // If the session has already ended, this requests the stop at once and the work finds
        // itself cancelled at its first stage.
        const std::stop_callback leaving(session, [&] { cancel.request_stop(); });
        const CPOutcome error = (this->*work)(job);
        // Freed before the last status is told, so that the receiver can start the next job from
        // there.
        running = std::nullopt;
        // A stop outweighs whatever the work returned, so its steps may answer with any error
        // after a cancel.
        if (job.stop.stop_requested())
            job.tell(Status::Cancelled);
        else
            job.tell(error ? Status::Failed : Status::Finished, error);
    });
}

CPOutcome Backups::claim(const CPBackupOptions &options, const QString &account)
{
    if (account.isEmpty())
        return errors::ServerNotLogin;
    // Looking and taking happen in one change, so two threads cannot both get the slot. The error
    // names the kind of job that is running, not the kind that was asked for.
    return running.change([&](std::optional<CPBackupOptions> &now) -> CPOutcome {
        if (now)
            return now->type == CPBackupOptions::Backup ? errors::TooManyOperationsBackup
                                                        : errors::TooManyOperationsRestore;
        now = options;
        return {};
    });
}

void Backups::cancel(CPBackupOptions::Type type)
{
    // Only asks for the stop. The slot stays taken until the work has returned, so a new job right
    // after this can still be refused.
    if (const auto now = running(); now && now->type == type)
        now->cancel.request_stop();
}

CPOutcome Backups::backUp(const Job<CPBackupStatus> &job)
{
    if (!job.enters(CPBackupStatus::Preparing))
        return cancelled;
    BackupArchive archive(job.account, "backup", job.stop);
    if (!archive.hasDatabase())
        return errors::AttachmentNotFound;

    // A cancel also leads to an empty list here; start() then reports it as cancelled, not as a
    // failed compression.
    const QStringList parts = job.enters(CPBackupStatus::Compressing) ? archive.pack() : QStringList();
    if (parts.isEmpty() || !job.enters(CPBackupStatus::Uploading))
        return errors::FailureCompression;

    // The sizes are added up beforehand, since the files are deleted one by one as they are
    // uploaded.
    qint64 size = 0, sent = 0;
    for (const QString &part : parts)
        size += QFileInfo(part).size();
    QStringList addresses;
    // On an early return this deletes the parts uploaded so far, which no record names. It refers
    // to the list and so must be declared after it.
    auto unrecorded = qScopeGuard([&] { asyncDeleteBackupsWithPaths(addresses); });
    job.hasMoved(0, size);
    for (const QString &part : parts) {
        const auto uploaded = uploadPart(part, job.stop);
        if (const auto *error = std::get_if<CPError>(&uploaded))
            return *error;
        addresses << std::get<QString>(uploaded);
        sent += QFileInfo(part).size();
        job.hasMoved(sent, size);
        QFile::remove(part);
    }
    if (!job.enters(CPBackupStatus::Recording))
        return cancelled;

    // From here on the service may have recorded them, also when its answer is lost.
    unrecorded.dismiss();
    // Must be read before the update replaces the record.
    const QStringList previous = remotePartsOf(push.pushNotificationOptions());
    const CPOutcome error = push.updatePushOptions({{.backupPaths = addresses.join(','),
                                                     .backupDataSize = quint64(size),
                                                     .backupTimeInterval = double(QDateTime::currentSecsSinceEpoch())}})
                                .error;
    // The old parts go only after the new record is confirmed; after an error, they may still be
    // the valid backup.
    if (!error)
        asyncDeleteBackupsWithPaths(previous);
    return error;
}

CPOutcome Backups::restore(const Job<CPRestoreStatus> &job)
{
    const CPPushNotificationOptions record = push.pushNotificationOptions();
    const QStringList addresses = remotePartsOf(record);
    if (addresses.isEmpty())
        return errors::AttachmentNotFound;
    // Both times are in seconds, so a backup expires after 604800. Its parts are then deleted, and
    // the answer is the same as for no backup.
    if (QDateTime::currentSecsSinceEpoch() - record.backupTimeInterval > sevenDays) {
        asyncDeleteBackupsWithPaths(addresses);
        return errors::AttachmentNotFound;
    }

    if (!job.enters(CPRestoreStatus::Downloading))
        return cancelled;
    BackupArchive archive(job.account, "restore", job.stop);
    QStringList parts;
    qint64 received = 0;
    job.hasMoved(0, 1);
    for (const QString &address : addresses) {
        // The parts are numbered from 0 in the order of the record, which is the order in which
        // they were packed and must be joined.
        const FileTransfer part{.localPath = archive.placeForPart(parts.size()), .cancel = job.stop};
        if (const CPOutcome error = XDHttpManager::downloadWithFullPath({.path = address}, part).error)
            return error;
        parts << part.localPath;
        received += QFileInfo(part.localPath).size();
        job.hasMoved(received, record.backupDataSize);
    }
    // The sum may fall short of the recorded size, so the end of the transfer is told explicitly.
    job.hasMoved(1, 1);

    // Each step runs only if those before it succeeded. A cancel also ends the chain, and start()
    // tells it from a failure.
    const bool isRestored = job.enters(CPRestoreStatus::Unpacking) && archive.unpack(parts)
        && job.enters(CPRestoreStatus::Importing) && archive.import();
    return isRestored ? CPOutcome() : errors::FailureDecompression;
}
