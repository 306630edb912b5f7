#pragma once

#include "messaging/base/Async.h"
#include "messaging/chat/ChatCore.h"
#include "messaging/xmpp/XMPPElement.h"

/// What the blocking operations of groups, chat rooms and contacts share. They belong on no queue of the engine.
namespace asking {

inline constexpr std::chrono::seconds patience{40};

/// 1002 unless an account is logged in, then 1003 unless the link is up.
[[nodiscard]] CPOutcome checkLink(const ChatCore &chat);

/// For a signal of the semaphore tracker.
QVariantMap failure(const CPError &error);

struct Terms {
    /// Who does not waits on after one.
    bool hearsRefusals = true;
    std::chrono::seconds timeout = patience;
    /// Goes out before the IQ, and only with it.
    XMPPElement prelude = {};
};

/// Sends the IQ and waits for its "result" or "error". Without one the error is 1004, 1003 when the link broke, and
/// 1009 when the account was left; also when the key is waited for already, and then nothing is sent.
[[nodiscard]] CPResult<XMPPElement> ask(ChatCore &chat, const QString &key, const XMPPElement &iq,
                                        const Terms &terms = {});

/// What became of a change. Where its answer is missing the server may have made it all the same, so the caller says
/// how things stand there, by another way than the link; nothing when that can't be told either, and then it is asked
/// again for a while.
[[nodiscard]] CPOutcome settled(const CPOutcome &error, const std::stop_token &session,
                                const std::function<std::optional<bool>()> &isMade);

}
