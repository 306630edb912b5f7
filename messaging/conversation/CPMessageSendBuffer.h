#pragma once

#include "messaging/base/CPError.h"
#include "messaging/message/CPMessage.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>

/// Holds no messages but the threads that send them: a gate, closed while the link is down or a login is under way. All
/// that wait go on together, each with the link as it then is: when a login or a reconnection succeeds, when the
/// network is lost, and when the account is left. That the network is back changes nothing yet.
class CPMessageSendBuffer
{
public:
    /// Holds the sending thread, at most for the given time. A message without an id does not wait, nor one
    /// whose reason to wait has passed; that is asked in a way that misses no waking.
    void addMessageToBuffer(const CPMessagePtr &message, std::chrono::milliseconds timeOut,
                            const std::function<bool()> &hasToWait = {});
    void sendAllSemaphoreSignal();
    void clearAllBuffer() { sendAllSemaphoreSignal(); }

    /// How many sends wait and have not been woken.
    int count() const;

    void didConnectionStateChanged(bool isConnected);
    void didAutoReconnectFinishedWithError(const std::optional<CPError> &error) { wakeUnless(error); }
    void didLoginWithInfo(const std::optional<CPError> &error) { wakeUnless(error); }

private:
    void wakeUnless(const std::optional<CPError> &error);

    mutable std::mutex mutex;
    std::condition_variable woken;
    quint64 wakes = 0;
    int waiting = 0;
};
