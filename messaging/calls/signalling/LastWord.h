#pragma once

#include "messaging/base/Clock.h"

class XMPPManager;

/// What has to arrive, or the other side waits in vain: the callee's description, its answer, the end of a call. Either
/// line may be broken in that very second, so it is said again until it gets through, at most for as long as the other
/// side would wait.
class LastWord
{
public:
    explicit LastWord(XMPPManager &link);

    /// Takes the place of the one before. `send` is false without a connection, and true also when there is no need
    /// for the word any more.
    void say(const QString &sessionId, std::function<bool()> send);
    /// The other side was not there.
    void didNotArrive(const QString &sessionId);

private:
    void repeat();
    void sayAgain();

    XMPPManager &link;
    QString sessionId;
    std::function<bool()> send;
    Clock::Duration begun{};
    Alarm again;
};
