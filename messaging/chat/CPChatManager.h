#pragma once

#include "messaging/base/CPDeviceManager.h"
#include "messaging/conversation/CPMessageSendBuffer.h"
#include "messaging/conversation/CPOfflineMessageBuffer.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/message/CPChatCryptor.h"

#include <functional>

/// The chat of the signed-in account: it opens and closes the account, and holds what messages pass on their way.
/// Any thread may call.
///
/// There is no link to the chat server yet. A login is to open it after openAccount(), at the IM host of
/// ServerDiscovery, and a logoff to close it before the store. Only a WireMessage has to cross between the two:
///     out: messageSendBuffer while the link is down, then serializeChat() with the chatCryptor;
///     in:  deserializeChat(), the conversation's insertMessage(), and the offlineMessageBuffer for what had waited.
class CPChatManager : public QObject
{
    Q_OBJECT

public:
    /// No error means that it worked.
    using Outcome = std::optional<CPError>;
    using Completion = std::function<void(const Outcome &)>;

    explicit CPChatManager(CPDeviceManager &deviceManager);

    /// Gets a token, unless the last login left one, opens the account's store and loads its conversations.
    /// The first form waits; the second ends with didLoginWithInfo; the third with done, on the thread of the asker.
    [[nodiscard]] Outcome loginWithUsername(const QString &username, const QString &password);
    void asyncLoginWithUsername(const QString &username, const QString &password);
    void asyncLoginWithUsername(const QString &username, const QString &password, const QObject *asker,
                                Completion done);

    /// Leaves nothing of the account in memory, and forgets its password and token.
    Outcome logoffWithError();
    void asyncLogoff();
    void asyncLogoffWithCompletion(const QObject *asker, Completion done);

    bool isLoggedIn() const;

    /// Tells the application the prompt of that key, if there is one.
    void sendPromptKey(const QString &key);

    Conversations &conversations = Conversations::sharedInstance();
    CPOfflineMessageBuffer offlineMessageBuffer;
    CPMessageSendBuffer messageSendBuffer;

    /// The application may put its own here; work that is under way ends with the one it began with.
    Shared<std::shared_ptr<ICPChatCryptor>> chatCryptor{std::make_shared<CPChatCryptor>()};

signals:
    void didLoginWithInfo(const CPChatManager::Outcome &error);
    void didLogoffWithError(const CPChatManager::Outcome &error);
    void didConnectionStateChanged(bool isConnected);
    void didReceivePromptStr(const QString &prompt);

private:
    Outcome openAccount(const QString &username, const QString &password);

    CPDeviceManager &deviceManager;
    std::mutex loginOrOffLock;
};
