#pragma once

#include "messaging/chat/CPChatProgressAdapter.h"
#include "messaging/chat/ChatCore.h"

#include <QThreadPool>

/// Brings the files of received messages onto this device, deciphered, and keeps their download states.
class Downloads
{
public:
    explicit Downloads(ChatCore &chat);

    /// The files of the message that are not here yet, or their thumbnails. Waits.
    [[nodiscard]] CPOutcome fetchMessage(const CPMessagePtr &message, bool fullDownload,
                                         const CPChatProgress &progress);

    /// Thumbnails and voices come without being asked for, of eleven messages at a time.
    void addMessageToDownloadQueue(const CPMessagePtr &message);
    void waitForDone() { pool.waitForDone(); }

private:
    struct Entry {
        CPChatFile file;
        bool isThumbsGeneratedOnServer = false;
        /// The student has not asked for it, so it has to be small.
        bool isSmall = false;
        bool mayBeText = false;
    };

    static std::optional<Entry> entryOnDemand(CPMessageBody &body, bool fullDownload);
    static std::optional<Entry> automaticEntry(CPMessageBody &body, bool isEnciphered);
    CPOutcome downloadAutomatically(const CPMessagePtr &message, const std::stop_token &session);
    CPOutcome transfer(const Entry &entry, const CPChatProgressAdapter &progress, const std::stop_token &session);
    CPOutcome settle(const CPMessagePtr &message, bool fullDownload, const CPOutcome &error);

    ChatCore &chat;
    QThreadPool pool;
};
