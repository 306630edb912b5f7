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

/// Whether nobody can say what became of a request: the server may have done it all the same.
[[nodiscard]] bool isUnanswered(const CPOutcome &error);

/// How a change ended that seems to have failed. Its answer may be lost, or it is refused because it was made before;
/// so the caller says how things stand at the server, or nothing when that can't be told, and is then asked again for a
/// while. One that was called off stays so.
[[nodiscard]] CPOutcome settled(const CPOutcome &error, const std::stop_token &session,
                                const std::function<std::optional<bool>()> &isMade);

/// For a next step after such a change: a link that broke is mostly back soon. 1003 when it is not.
CPOutcome awaitLink(const ChatCore &chat, const std::stop_token &session);

}
