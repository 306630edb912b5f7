#pragma once

#include "messaging/base/Async.h"
#include "messaging/chat/Acknowledgements.h"
#include "messaging/chat/CPChatProgressAdapter.h"
#include "messaging/chat/ChatCore.h"
#include "messaging/chat/ChatOptions.h"
#include "messaging/people/CPBuddy.h"

/// The chat as the application uses it; its events and its conversations are those of ChatCore. Any thread may call.
///
/// What talks to a server comes in three forms. The blocking one belongs neither on the window's thread nor on a queue
/// of the engine. The "async" one ends with an event or, given an asker, with done instead: on the asker's thread, if
/// it still lives. Both are the blocking one passed to inBackground().
class CPChatManager : public ChatCore
{
    using Self = CPChatManager;

public:
    using Completion = std::function<void(const CPOutcome &error)>;
    using MessageCompletion = std::function<void(const CPMessagePtr &message, const CPOutcome &error)>;

    CPChatManager(CPDeviceManager &deviceManager, XMPPManager &link);
    ~CPChatManager() override;

    ChatOptions options{*this};
    Acknowledgements acknowledgements{*this};

    // The account.

    [[nodiscard]] CPLoginResult loginWithUsername(const QString &username, const QString &password);
    const Async<&Self::loginWithUsername> asyncLoginWithUsername{this};
    /// One that finds no network or no server is tried again when the network returns.
    const Async<&Self::loginWithUsername> asyncAutoLoginWithUsername{this, &Self::didAutoLoginWithInfo};
    /// Opens the account's store, says willAutoLoginWithInfo, and starts that.
    void beginAutoLogin(const CPLoginInfo &account);

    /// Leaves nothing of the account in memory, and forgets its password and token. Unbinding ends its push
    /// notifications on this device, which takes a network.
    CPLoginResult logoffWithUnbindDeviceToken(bool unbind);
    CPOutcome logoffWithError(bool unbind = true) { return logoffWithUnbindDeviceToken(unbind).error; }
    const Async<&Self::logoffWithError> asyncLogoffWithUnbindDeviceToken{this, &Self::didLogoffWithError};
    void asyncLogoff() { asyncLogoffWithUnbindDeviceToken(true); }
    void asyncLogoffWithCompletion(const QObject *asker, const Completion &done)
    {
        asyncLogoffWithUnbindDeviceToken(true, asker, done);
    }

    /// Nothing unless name, password and token are all there.
    std::optional<CPLoginInfo> loginInfo() const;
    CPLoginInfo loadLastLoginInfo() const { return settingsfile::loadSDKLoginInfo(); }

    [[nodiscard]] CPOutcome registerNewAccount(const QString &username, const QString &password);
    const Async<&Self::registerNewAccount> asyncRegisterNewAccount{
        this, [](Self *chat, const CPOutcome &error, const QString &username, const QString &password) {
            emit chat->didRegisterNewAccount(username, password, error);
        }};

    /// Takes over, once, what an earlier version of the engine stored for the account. It waits for the disk.
    CPOutcome importDataToNewDatabase();
    /// Brings what the store holds into memory, also before an automatic login has ended. It reads the disk.
    CPOutcome loadDataFromDatabase();
    /// A store brings itself up to date when it is opened.
    CPOutcome upgradeDBFromSDKVersion(const QString &from, const QString &to);

    /// A command of the service has changed one of them: logs off, which waits, and tells the application.
    void serversAddressChanged();
    void sdkAppkeyChanged();

    /// For the end of the program: what is on its way fails, and the store stays open.
    void clearMemoryInfo();
    /// The same, and then waits until no thread works for the chat any more; none will again.
    void stop();

    // Messages. Those to one chatter keep their order. Every form has stamped and stored the message when it returns;
    // prepared is called where the form without an asker says willSendMessage.

    [[nodiscard]] CPOutcome sendMessage(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncSendMessage(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncSendMessage(const CPMessagePtr &message, const CPChatProgress &progress, const QObject *asker,
                          MessageCompletion prepared, MessageCompletion done);

    /// One that has failed, with the id and the time that it has; as a new one if it could not even be stored.
    [[nodiscard]] CPOutcome resendMessage(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncResendMessage(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncResendMessage(const CPMessagePtr &message, const CPChatProgress &progress, const QObject *asker,
                            MessageCompletion prepared, MessageCompletion done);

    void sendReadAckForMessage(const CPMessagePtr &message) { acknowledgements.sendReadAckForMessage(message); }

    /// Downloads the files of a message that are not here yet.
    [[nodiscard]] CPOutcome fetchMessage(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncFetchMessage(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncFetchMessage(const CPMessagePtr &message, const CPChatProgress &progress, const QObject *asker,
                           MessageCompletion done);

    /// The same for their thumbnails, which come by themselves unless that fails.
    [[nodiscard]] CPOutcome fetchMessageThumbnail(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncFetchMessageThumbnail(const CPMessagePtr &message, const CPChatProgress &progress = {});
    void asyncFetchMessageThumbnail(const CPMessagePtr &message, const CPChatProgress &progress, const QObject *asker,
                                    MessageCompletion done);

    /// With its escapes made regular; empty for a body without a file.
    static QString remoteUrlForMessageBody(CPMessageBody body);

    // The service offers neither forwarding nor robots.

    CPOutcome forwardMessage(const CPMessagePtr &, const QJsonObject & /*ext*/, const QString & /*to*/, CPMessageType);
    void asyncForwardMessage(const CPMessagePtr &message, const QJsonObject &ext, const QString &to, CPMessageType type,
                             const MessageCompletion &done = {});
    QList<CPRobot> robotList() const { return {}; }
    QList<CPRobot> fetchRobotsFromServerWithError() const { return {}; }
    void asyncFetchRobotsFromServerWithCompletion(const std::function<void(const QList<CPRobot> &)> &done) const;

private:
    struct Parts;

    void observeLink();
    void didConnectionChanged(CPConnectionType now);
    void didLoseAccount(void (ChatCore::*event)());
    void logoffAndTell(void (ChatCore::*event)());
    CPOutcome send(const CPMessagePtr &message, const CPOutcome &formatting, const CPChatProgress &progress);
    void asyncSend(const CPMessagePtr &message, const CPOutcome &formatting, const CPChatProgress &progress,
                   const QObject *asker, MessageCompletion prepared, MessageCompletion done);
    /// The completion that sends the event.
    auto as(auto event) { return std::bind_front(event, this); }

    std::unique_ptr<Parts> parts;
};
