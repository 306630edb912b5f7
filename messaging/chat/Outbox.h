#pragma once

#include "messaging/base/Lanes.h"
#include "messaging/chat/CPChatProgressAdapter.h"
#include "messaging/chat/Confirmations.h"
#include "messaging/conversation/CPMessageSendBuffer.h"

#include <QThreadPool>

/// The road of a message that goes out: it is stamped and stored, waits for the link, has its files uploaded, and is
/// handed to the link. The messages of one conversation go down it one after the other, on threads of the outbox.
class Outbox final : public ChatExtension
{
public:
    using Done = std::function<void(const CPOutcome &error)>;

    explicit Outbox(ChatCore &chat);

    /// On the caller's thread; the message is "delivering" afterwards, unless there is an error.
    [[nodiscard]] CPOutcome formatForSending(const CPMessagePtr &message);
    [[nodiscard]] CPOutcome formatForResending(const CPMessagePtr &message);

    /// Ends once, on some thread of the engine, with the message "delivered" or "failed".
    void send(const CPMessagePtr &message, const CPChatProgress &progress, Done done);

    /// On "chat_queue", after a login or a reconnection: first what is unconfirmed goes out, then what has waited.
    void linkIsBack();
    void networkIsLost();
    void waitForDone() { pool.waitForDone(); }

private:
    struct Send {
        CPMessagePtr message;
        CPChatProgress progress;
        Done done;
        std::stop_token session;
        Clock::Duration begun;
        int networkLosses;
    };

    void didLogin() override;
    void clearMemory() override;

    CPOutcome handOver(const Send &send);
    void waitForLink(const Send &send, Clock::Duration since);
    QString fromInMessage(const CPMessage &message) const;
    void finish(const Send &send, const CPOutcome &error, const QString &serverId = {});

    ChatCore &chat;
    CPMessageSendBuffer buffer;
    Confirmations confirmations;
    std::atomic<bool> isLinkReady = false;
    std::atomic<Clock::Duration> linkLost{};
    std::atomic<int> networkLosses = 0;

    /// One for each chatter.
    Lanes lanes{pool};
    QThreadPool pool;
};
