#include "messaging/chat/Asking.h"

#include "messaging/xmpp/XMPPManager.h"

#include <condition_variable>

namespace asking {

CPOutcome checkLink(const ChatCore &chat)
{
    if (!chat.isLoggedIn())
        return errors::NotLogin;
    return chat.isConnected() ? CPOutcome() : errors::ServerNotReachable;
}

QVariantMap failure(const CPError &error) { return {{"error", QVariant::fromValue(error)}}; }

CPResult<XMPPElement> ask(ChatCore &chat, const QString &key, const XMPPElement &iq, const Terms &terms)
{
    // At the end of the program the link is still up, but no operation may take a further step.
    if (chat.loginState() == ChatCore::LoginState::LoggedOut)
        return {.error = errors::TooManyOperationsCancelled};
    // An answer that comes too late must not end the next wait for the key.
    const auto isOver = std::make_shared<std::atomic<bool>>();
    const Clock::Duration due = Clock::now() + terms.timeout;
    const auto answered = [=, &chat, hearsRefusals = terms.hearsRefusals](const XMPPElement &answer) {
        if (*isOver || (answer.type() == u"error" && !hearsRefusals))
            return;
        if (answer)
            chat.semaphoreTracker.signal(key, {{"answer", QVariant::fromValue(answer)}});
        else
            chat.semaphoreTracker.signal(
                key, failure(Clock::now() < due ? errors::ServerNotReachable : errors::ServerTimeout));
    };
    const CPSemaphoreWaitInfo wait = chat.semaphoreTracker.wait(key, terms.timeout, [&] {
        if (terms.prelude)
            chat.link.send(terms.prelude);
        chat.link.request(iq, chat.link.queue().context(), answered);
    });
    *isOver = true;
    return {wait.info["answer"].value<XMPPElement>(), wait.error()};
}

bool isUnanswered(const CPOutcome &error)
{
    return error
        && (error->errorCode == errors::ServerNotReachable.code || error->errorCode == errors::ServerTimeout.code);
}

CPOutcome settled(const CPOutcome &error, const std::stop_token &session,
                  const std::function<std::optional<bool>()> &isMade)
{
    if (!error || error->errorCode == errors::TooManyOperationsCancelled.code)
        return error;
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any left;
    const Clock::Duration due = Clock::now() + std::chrono::seconds(10);
    while (!session.stop_requested()) {
        if (const std::optional<bool> made = isMade())
            return *made ? CPOutcome() : error;
        if (Clock::now() >= due)
            break;
        left.wait_for(lock, session, std::chrono::seconds(1), [] { return false; });
    }
    return error;
}

CPOutcome awaitLink(const ChatCore &chat, const std::stop_token &session)
{
    return settled(errors::ServerNotReachable, session,
                   [&] { return chat.isConnected() ? std::optional(true) : std::nullopt; });
}

}
