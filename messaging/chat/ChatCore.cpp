/*
 * Passes the signals of the conversations and of the offline buffer on as events of the chat,
 * queued so that none is heard inside the call that caused it. Beside that it keeps what the
 * manager and its parts share: the login state, which is atomic and may be read from any thread,
 * and the list of extensions.
 */
#include "messaging/chat/ChatCore.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Texts.h"

bool CPLoginResult::isRefused() const
{
    // Other errors, and no error at all, give false, so a failure of the network still leaves room
    // for another try.
    return error
        && QList<qint64>{errors::NotFoundUser.code, errors::AuthenticationFailure.code,
                         errors::InvalidUsernameChinese.code}
               .contains(error->errorCode);
}

ChatCore::ChatCore(CPDeviceManager &deviceManager, XMPPManager &link) : link(link), deviceManager(deviceManager)
{
    const auto pass = [this](const auto &source, auto signal, auto event) {
        connect(&source, signal, this, event, Qt::QueuedConnection);
    };
    pass(conversations, &Conversations::didUpdateConversationList, &ChatCore::didUpdateConversationList);
    // Whoever hears it counts anew, so once is enough for a burst of messages.
    const auto unreadChanged = [this, isDue = std::make_shared<std::atomic<bool>>()] {
        // The flag is cleared before the event is sent, so a change made while listeners count
        // posts a new one. It is shared because the lambdas are copied and must all see the same
        // flag.
        const auto tell = [=, this] {
            *isDue = false;
            emit didUnreadMessagesCountChanged();
        };
        // Of three changes in a burst the first finds false and posts; the other two find true and
        // do nothing.
        if (!isDue->exchange(true))
            QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    };
    // Direct, so the flag is tested as the signal is emitted; queued, each signal would cost an
    // event of its own.
    connect(&conversations, &Conversations::didUnreadMessagesCountChanged, this, unreadChanged, Qt::DirectConnection);

    using Buffer = CPOfflineMessageBuffer;
    const Buffer &buffer = offlineMessageBuffer;
    pass(buffer, &Buffer::willReceiveOfflineMessages, &ChatCore::willReceiveOfflineMessages);
    pass(buffer, &Buffer::didReceiveOfflineMessages, &ChatCore::didReceiveOfflineMessages);
    pass(buffer, &Buffer::didReceiveOfflineCmdMessages, &ChatCore::didReceiveOfflineCmdMessages);
    pass(buffer, &Buffer::didUnreadMessagesCountChanged, &ChatCore::didUnreadMessagesCountChanged);
    pass(buffer, &Buffer::didFinishedReceiveOfflineMessages, &ChatCore::didFinishedReceiveOfflineMessages);
    pass(buffer, &Buffer::didFinishedReceiveOfflineCmdMessages, &ChatCore::didFinishedReceiveOfflineCmdMessages);
}

bool ChatCore::isLoggedIn() const
{
    // Read once: if LogoffFailed turned into LoggedIn between two reads, neither comparison would
    // match.
    const LoginState now = state;
    return now == LoginState::LoggedIn || now == LoginState::LogoffFailed;
}

bool ChatCore::isConnected() const { return link.isConnected(); }

std::stop_token ChatCore::session() const { return CPConfigManager::shareManager().session(); }

void ChatCore::addExtension(ChatExtension *extension)
{
    // Duplicates are not checked: an extension added twice is called twice, and one removal takes
    // out both.
    added.change([=](auto &list) { list.append(extension); });
}

void ChatCore::removeExtension(ChatExtension *extension)
{
    added.change([=](auto &list) { list.removeAll(extension); });
}

void ChatCore::sendPromptKey(const QString &key)
{
    // A text equal to its key counts as no prompt.
    if (const QString prompt = text(key); prompt != key)
        emitLater(this, &ChatCore::didReceivePromptStr, prompt);
}
