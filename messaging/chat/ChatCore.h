#pragma once

#include "messaging/base/CPDeviceManager.h"
#include "messaging/base/CPSemaphoreTracker.h"
#include "messaging/chat/ChatExtension.h"
#include "messaging/config/SettingsFile.h"
#include "messaging/conversation/CPOfflineMessageBuffer.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/message/CPChatCryptor.h"
#include "messaging/message/CPReceipt.h"
#include "messaging/people/CPGroup.h"
#include "messaging/people/CPPushNotificationOptions.h"
#include "platform/base/Relay.h"
#include "platform/base/WorkQueue.h"

#include <stop_token>

class XMPPManager;

/// How a login ended. It has neither when a logoff came in between.
struct CPLoginResult {
    /// Whether the account itself was refused, which no second try would change.
    bool isRefused() const;

    std::optional<CPLoginInfo> info = {};
    CPOutcome error = {};
};

/// The ground of CPChatManager, on which its parts and extensions work: the link, the queue, and the events.
/// An event comes later, never inside the call that caused it, and on the listener's thread: see emitLater().
class ChatCore : public QObject
{
    Q_OBJECT

public:
    enum class LoginState { LoggedOut, LoggingIn, LoggedIn, LoggingOff, LogoffFailed };

    LoginState loginState() const { return state; }
    bool isLoggedIn() const;
    bool isConnected() const;
    bool hasNetwork() const { return deviceManager.currentConnectionType() != CPConnectionType::None; }

    /// An extension has to outlive the work of the chat manager.
    void addExtension(ChatExtension *extension);
    void removeExtension(ChatExtension *extension);
    QList<ChatExtension *> extensions() const { return added(); }

    /// Tells the application the prompt of that key, if there is one.
    void sendPromptKey(const QString &key);

    /// Is stopped when the account that is there now is left: what still works for it gives up.
    std::stop_token session() const;

    XMPPManager &link;
    CPDeviceManager &deviceManager;
    /// Takes the events of the link and the network, one at a time. No blocking operation belongs on it.
    WorkQueue queue{"chat_queue"};
    /// For blocking operations that wait for an answer of the link; leaving the account cancels them.
    CPSemaphoreTracker semaphoreTracker;
    Conversations &conversations = Conversations::sharedInstance();
    CPOfflineMessageBuffer offlineMessageBuffer;

    /// The application may put its own here; work that is under way ends with the one it began with.
    Shared<std::shared_ptr<ICPChatCryptor>> chatCryptor{std::make_shared<CPChatCryptor>()};
    std::atomic<bool> isLockedScreen = false;

signals:
    void willAutoLoginWithInfo(const CPLoginResult &stored);
    void didAutoLoginWithInfo(const CPLoginResult &result);
    /// After every attempt, whoever made it, unless a logoff came in between.
    void didLoginWithInfo(const CPLoginResult &result);
    void didLogoffWithError(const CPOutcome &error);
    void didRegisterNewAccount(const QString &username, const QString &password, const CPOutcome &error);
    /// After these two the account counts as logged in until the application logs it off.
    void didLoginFromOtherDevice();
    void didRemovedFromServer();
    void didServersChanged();
    void didAppkeyChanged();

    /// Of the network, not of the link.
    void didConnectionStateChanged(bool isConnected);
    void willAutoReconnect();
    void didAutoReconnectFinishedWithError(const CPOutcome &error);

    /// A message that was sent has the server's id from then on; it is still the same object.
    void willSendMessage(const CPMessagePtr &message, const CPOutcome &error);
    void didSendMessage(const CPMessagePtr &message, const CPOutcome &error);
    /// The server refused a message, perhaps after it was reported as sent.
    void didReceiveMessageId(const QString &messageId, const ConversationId &chatter, const CPError &error);
    void didReceiveHasReadResponse(const CPReceipt &receipt);
    void didReceiveHasDeliveredResponse(const CPReceipt &receipt);

    void didReceiveMessage(const CPMessagePtr &message);
    void didReceiveCmdMessage(const CPMessagePtr &message);
    void willReceiveOfflineMessages();
    void didReceiveOfflineMessages(const QList<CPMessagePtr> &messages);
    void didReceiveOfflineCmdMessages(const QList<CPMessagePtr> &messages);
    void didFinishedReceiveOfflineMessages();
    void didFinishedReceiveOfflineCmdMessages();

    /// A download that nobody had to ask for has begun, failed or ended.
    void didMessageAttachmentsStatusChanged(const CPMessagePtr &message, const CPOutcome &error);
    void didFetchingMessageAttachments(const CPMessagePtr &message, float progress);
    void didFetchMessage(const CPMessagePtr &message, const CPOutcome &error);
    void didFetchMessageThumbnail(const CPMessagePtr &message, const CPOutcome &error);

    void didUpdateConversationList(const QList<CPConversationPtr> &conversations);
    void didUnreadMessagesCountChanged();
    void didReceivePromptStr(const QString &prompt);

    // For the extensions to announce.

    void didUpdatePushOptions(const CPPushOptionsResult &result);
    void didIgnoreGroupPushNotification(const CPIgnoredGroups &result);
    /// Not on a device that has no token to bind.
    void didBindDeviceWithError(const CPOutcome &error);

protected:
    ChatCore(CPDeviceManager &deviceManager, XMPPManager &link);

private:
    friend class Login;

    std::atomic<LoginState> state = LoginState::LoggedOut;
    Shared<QList<ChatExtension *>> added;
};
