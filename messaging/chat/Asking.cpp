#include "messaging/chat/Asking.h"

#include "messaging/xmpp/XMPPManager.h"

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

}
