#pragma once

#include "messaging/push/CPPushManager.h"

enum class CPBackupStatus { Preparing = 1, Compressing, Uploading, Recording, Cancelled, Failed, Finished };
enum class CPRestoreStatus { Downloading = 1, Unpacking, Importing, Cancelled, Failed, Finished };

/// The backup or restore that is running.
struct CPBackupOptions {
    enum Type { Backup, Restore } type;
    std::stop_source cancel = {};
};

/// Saves the account's whole history at the service, and brings it back: one of the two at a time, on a worker, from
/// which progress and status are told. The last status is one of the last three; only a failure has an error. Leaving
/// the account cancels. Any thread may call.
class Backups
{
public:
    /// Of the transfer, from 0 to 1.
    using Progress = std::function<void(float)>;
    template <typename Status>
    using Report = std::function<void(Status status, const CPOutcome &error)>;

    Backups(CPChatManager &chat, CPPushManager &push) : chat(chat), push(push) {}

    /// It takes the place of the one before, once it is whole.
    void asyncBackupMessagesWithProgress(Progress progress, Report<CPBackupStatus> report);
    void cancelBackupMessages() { cancel(CPBackupOptions::Backup); }

    /// A backup is good for seven days.
    void asyncRestoreBackupsWithProgress(Progress progress, Report<CPRestoreStatus> report);
    void cancelRestoreBackups() { cancel(CPBackupOptions::Restore); }

private:
    template <typename Status>
    struct Job;

    template <typename Status>
    void start(CPBackupOptions::Type type, Progress progress, Report<Status> report,
               CPOutcome (Backups::*work)(const Job<Status> &));
    CPOutcome claim(const CPBackupOptions &options, const QString &account);
    void cancel(CPBackupOptions::Type type);

    CPOutcome backUp(const Job<CPBackupStatus> &job);
    CPOutcome restore(const Job<CPRestoreStatus> &job);

    CPChatManager &chat;
    CPPushManager &push;
    Shared<std::optional<CPBackupOptions>> running;
};
