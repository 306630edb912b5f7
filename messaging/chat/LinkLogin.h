#pragma once

#include "messaging/base/Clock.h"
#include "messaging/chat/ChatCore.h"

/// Logs the link in and off while the caller waits. The link's answers come straight from its own thread, so that
/// nothing on "chat_queue" can hold them up.
class LinkLogin
{
public:
    explicit LinkLogin(ChatCore &chat);

    /// Goes on to the next host when one refuses and, if it is persistent, tries again after 5, 15 and 25 seconds.
    /// Ends within three minutes, and as soon as the chat manager is no longer logging in.
    [[nodiscard]] CPOutcome login(const CPLoginInfo &info, bool isPersistent);
    /// Call it when the chat manager has stopped logging in.
    void interrupt();
    [[nodiscard]] CPOutcome logoff();

private:
    CPOutcome tryHosts(const QString &jid, const QString &password);
    CPOutcome await(const std::function<CPOutcome()> &start);
    /// Answers false when the time is over, or the login's.
    bool waitFor(Clock::Duration time, const bool &happened);
    bool isOver() const;

    ChatCore &chat;
    Clock::Duration deadline{};

    std::mutex mutex;
    std::condition_variable changed;
    bool isAnswered = false, isLoggedOff = false;
    CPOutcome answer;
};
