/*
 * Turns the calls of the application into work for a login, an outbox, downloads and an inbox,
 * which are all built on this one object. Sending takes a single path: the message is formatted on
 * the caller's thread and handed to the outbox, whose completion either wakes a blocked caller or
 * is relayed to an asker. Signals of the network and of the link are handled on the queue, apart
 * from the answer to a login, and what the application hears goes out through emitLater(). Logging
 * in, loading and reconnecting also walk through the extensions or leave that to the login. At the
 * end stop() has to come before destruction, as background work holds bare pointers to the chat.
 */
#include "messaging/chat/CPChatManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/chat/Inbox.h"
#include "messaging/chat/Login.h"
#include "messaging/chat/OlderStore.h"
#include "messaging/chat/Outbox.h"
#include "messaging/chat/Registration.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/HttpExchange.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Background.h"

#include <future>

// Members are built in the order they stand in, so downloads comes before inbox, which is given
// it. The chat declares parts as its last member: options and acknowledgements exist before these
// are built and are still there while they are destroyed.
struct CPChatManager::Parts {
    CPChatManager &chat;
    Login login{chat, chat.options};
    Outbox outbox{chat};
    Downloads downloads{chat};
    Inbox inbox{chat, chat.options, chat.acknowledgements, downloads};
};

namespace {

// A store that was busy may not be so a moment later.
CPOutcome openStore(const QString &account)
{
    // An outcome counts as true when it holds an error. The second open() therefore runs only
    // after a failed first one, and its outcome is the one returned.
    const auto open = [&] { return DXDBManager::openChirpaDatabaseWithAccount(account); };
    return open() ? open() : CPOutcome();
}

// Turns a completion that wants the message into one that takes the error alone, as the outbox and
// inBackground() call it. Message and done are captured by value, so they last until the work
// ends, and an empty done is allowed.
auto forMessage(const CPMessagePtr &message, CPChatManager::MessageCompletion done)
{
    return [=](const CPOutcome &error) {
        if (done)
            done(message, error);
    };
}

}

CPChatManager::CPChatManager(CPDeviceManager &deviceManager, XMPPManager &link)
    : ChatCore(deviceManager, link), parts(new Parts{*this})
{
    link.observe(deviceManager);
    observeLink();
    // With the queue's context as receiver the handler runs where those of the link do, so the two
    // cannot overlap.
    connect(&deviceManager, &CPDeviceManager::didConnectionChanged, queue.context(),
            [this](CPConnectionType now) { didConnectionChanged(now); });
}

// Defaulted here because unique_ptr needs the complete Parts to delete it, and the header only
// declares that.
CPChatManager::~CPChatManager() = default;

void CPChatManager::stop()
{
    // Login and HTTP are told to stop before anything is waited for, or the waits could last as
    // long as a request does. The queue ends last, so that it is still there for the work being
    // waited for. A worker thread must not call this: it would wait for itself.
    parts->login.stop();
    HttpExchange::instance().stop();
    workerPool()->waitForDone();
    parts->outbox.waitForDone();
    parts->downloads.waitForDone();
    queue.end();
}

void CPChatManager::observeLink()
{
    const auto on = [this](auto signal, auto handler) { connect(&link, signal, queue.context(), handler); };
    on(&XMPPManager::xmppWillReconnect, [this] { emitLater(this, &ChatCore::willAutoReconnect); });
    on(&XMPPManager::xmppDidReconnect, [this] {
        // The order is part of what extensions rely on: acknowledgements and waiting messages have
        // had their turn before didReconnect() is called, and the application hears of it last.
        offlineMessageBuffer.didReconnect();
        acknowledgements.replay();
        parts->outbox.linkIsBack();
        for (ChatExtension *extension : extensions())
            extension->didReconnect();
        emitLater(this, &ChatCore::didAutoReconnectFinishedWithError, CPOutcome());
    });
    on(&XMPPManager::xmppDidLoginFromOtherDevice, [this] { didLoseAccount(&ChatCore::didLoginFromOtherDevice); });
    on(&XMPPManager::xmppDidRemovedFromServer, [this] { didLoseAccount(&ChatCore::didRemovedFromServer); });
    // Asked at once: by its turn on the queue, the refusal of one login may find the next logged in.
    const auto answered = [this](const CPLoginInfo &, const CPOutcome &error) {
        // isLoggedIn() holds for LoggedIn and LogoffFailed only, so a refusal that arrives while
        // LoggingIn is left to the result of that login. This runs directly on the emitting thread
        // and so does no more than read an atomic state and post an event.
        if (error && error->errorCode == errors::AuthenticationFailure.code && isLoggedIn())
            emitLater(this, &ChatCore::didRemovedFromServer);
    };
    connect(&link, &XMPPManager::didLoginWithInfo, this, answered, Qt::DirectConnection);
}

void CPChatManager::didConnectionChanged(CPConnectionType now)
{
    // Everything but None counts as connected. A switch from one kind of network to another would
    // thus ask for a retry too, and repeat the event with true.
    const bool isConnected = now != CPConnectionType::None;
    if (!isConnected)
        parts->outbox.networkIsLost();
    else if (const std::optional<CPLoginInfo> account = parts->login.takeRetry())
        beginAutoLogin(*account);
    emitLater(this, &ChatCore::didConnectionStateChanged, isConnected);
}

void CPChatManager::didLoseAccount(void (ChatCore::*event)())
{
    // extensions() returns a copy of the list, so an extension may remove itself while it is being
    // told.
    for (ChatExtension *extension : extensions())
        extension->didLoseAccount();
    emitLater(this, event);
}

CPLoginResult CPChatManager::loginWithUsername(const QString &username, const QString &password)
{
    const CPLoginResult result = parts->login.login(username, password);
    // A result with neither info nor error belongs to a login that a logoff overtook, and stays
    // silent. The automatic login runs through here as well, so it raises this event besides its
    // own.
    if (result.info || result.error)
        emitLater(this, &ChatCore::didLoginWithInfo, result);
    return result;
}

void CPChatManager::beginAutoLogin(const CPLoginInfo &account)
{
    // Details already held under the same username are kept, so a token among them is not
    // overwritten by the argument.
    CPConfigManager::shareManager().loginInfo.change([&](CPLoginInfo &current) {
        if (current.username != account.username)
            current = account;
    });
    const CPOutcome error = DXDBManager::openChirpaDatabaseWithAccount(account.username);
    // Sent before the error is looked at: when the store did not open, the application gets the
    // account and the error together.
    emitLater(this, &ChatCore::willAutoLoginWithInfo,
              CPLoginResult{CPConfigManager::shareManager().loginInfo(), error});
    // Without a store no login is started, and the option is switched off both in memory and in
    // the settings.
    if (error)
        return options.saveAutoLoginEnabledToDB(false);
    // The answer may come after this call has returned, so the lambda owns a copy of the account.
    // If it is no, nothing further happens here.
    link.askToReturn(this, [=, this](bool mayReturn) {
        if (mayReturn)
            asyncAutoLoginWithUsername(account.username, account.password);
    });
}

CPLoginResult CPChatManager::logoffWithUnbindDeviceToken(bool unbind) { return parts->login.logoff(unbind); }

std::optional<CPLoginInfo> CPChatManager::loginInfo() const
{
    // One copy is checked and returned, so the three fields belong together even if another thread
    // changes the account meanwhile.
    const CPLoginInfo info = CPConfigManager::shareManager().loginInfo();
    if (info.username.isEmpty() || info.password.isEmpty() || info.token.isEmpty())
        return {};
    return CPLoginInfo{info.username, info.password, info.token};
}

CPOutcome CPChatManager::registerNewAccount(const QString &username, const QString &password)
{
    return hasNetwork() ? registerAccount(username, password) : errors::NetworkNotConnected;
}

CPOutcome CPChatManager::importDataToNewDatabase()
{
    const QString account = CPConfigManager::shareManager().loginAccount();
    if (account.isEmpty())
        return errors::NotLogin;
    // Having nothing to take over is a success, and the store is then not opened at all.
    if (!olderstore::hasDataOf(account))
        return {};
    const CPOutcome error = openStore(account);
    return error ? error : olderstore::importDataOf(account, *this);
}

CPOutcome CPChatManager::loadDataFromDatabase()
{
    const QString account = CPConfigManager::shareManager().loginAccount();
    if (const CPOutcome error = account.isEmpty() ? errors::NotLogin : openStore(account))
        return error;
    // Conversations come first, so an extension that loads its own data finds them in memory.
    conversations.loadAllConversationsFromDatabaseWithAppend2Chat(true);
    for (ChatExtension *extension : extensions())
        extension->loadFromStore();
    return {};
}

CPOutcome CPChatManager::upgradeDBFromSDKVersion(const QString &from, const QString &to)
{
    // Converts nothing: any two versions that are not empty succeed.
    return from.isEmpty() || to.isEmpty() ? errors::UpgradeDatabaseFailed : CPOutcome();
}

void CPChatManager::serversAddressChanged() { logoffAndTell(&ChatCore::didServersChanged); }

void CPChatManager::sdkAppkeyChanged() { logoffAndTell(&ChatCore::didAppkeyChanged); }

void CPChatManager::logoffAndTell(void (ChatCore::*event)())
{
    // The first attempt unbinds the device, so a missing network or an error from an extension can
    // stop it. The second leaves the unbinding out, after the stored login has been deleted. The
    // event follows in either case.
    if (const CPOutcome error = logoffWithError()) {
        qCCritical(chirpa, "logoff failed, error:%lli", error->errorCode);
        settingsfile::deleteLoginInfo();
        logoffWithUnbindDeviceToken(false);
    }
    emitLater(this, event);
}

void CPChatManager::clearMemoryInfo() { parts->login.clearMemoryInfo(); }

CPOutcome CPChatManager::sendMessage(const CPMessagePtr &message, const CPChatProgress &progress)
{
    return send(message, parts->outbox.formatForSending(message), progress);
}

void CPChatManager::asyncSendMessage(const CPMessagePtr &message, const CPChatProgress &progress)
{
    // The chat itself acts as the asker and its signals as the completions, so both forms share
    // one path.
    asyncSendMessage(message, progress, this, as(&ChatCore::willSendMessage), as(&ChatCore::didSendMessage));
}

void CPChatManager::asyncSendMessage(const CPMessagePtr &message, const CPChatProgress &progress, const QObject *asker,
                                     MessageCompletion prepared, MessageCompletion done)
{
    asyncSend(message, parts->outbox.formatForSending(message), progress, asker, prepared, done);
}

CPOutcome CPChatManager::resendMessage(const CPMessagePtr &message, const CPChatProgress &progress)
{
    return send(message, parts->outbox.formatForResending(message), progress);
}

void CPChatManager::asyncResendMessage(const CPMessagePtr &message, const CPChatProgress &progress)
{
    asyncResendMessage(message, progress, this, as(&ChatCore::willSendMessage), as(&ChatCore::didSendMessage));
}

void CPChatManager::asyncResendMessage(const CPMessagePtr &message, const CPChatProgress &progress,
                                       const QObject *asker, MessageCompletion prepared, MessageCompletion done)
{
    asyncSend(message, parts->outbox.formatForResending(message), progress, asker, prepared, done);
}

CPOutcome CPChatManager::send(const CPMessagePtr &message, const CPOutcome &formatting, const CPChatProgress &progress)
{
    if (formatting)
        return formatting;
    // The promise is shared because std::function must be copyable and a promise is not. The
    // outbox has to call the completion exactly once: a second set_value() would throw, and so
    // would get() if the completion were dropped uncalled.
    const auto outcome = std::make_shared<std::promise<CPOutcome>>();
    std::future<CPOutcome> ended = outcome->get_future();
    parts->outbox.send(message, progress, [outcome](const CPOutcome &error) { outcome->set_value(error); });
    return ended.get();
}

void CPChatManager::asyncSend(const CPMessagePtr &message, const CPOutcome &formatting, const CPChatProgress &progress,
                              const QObject *asker, MessageCompletion prepared, MessageCompletion done)
{
    // Prepared is called even when formatting failed, and before the outbox can finish, so it
    // comes ahead of done. With a formatting error both receive that same error and the outbox
    // never sees the message.
    relayed(asker, prepared)(message, formatting);
    const Outbox::Done ended = forMessage(message, relayed(asker, done));
    if (formatting)
        ended(formatting);
    else
        parts->outbox.send(message, progress, ended);
}

CPOutcome CPChatManager::fetchMessage(const CPMessagePtr &message, const CPChatProgress &progress)
{
    // True asks for the files themselves, false, as in fetchMessageThumbnail(), for their
    // thumbnails.
    return parts->downloads.fetchMessage(message, true, progress);
}

void CPChatManager::asyncFetchMessage(const CPMessagePtr &message, const CPChatProgress &progress)
{
    asyncFetchMessage(message, progress, this, as(&ChatCore::didFetchMessage));
}

void CPChatManager::asyncFetchMessage(const CPMessagePtr &message, const CPChatProgress &progress, const QObject *asker,
                                      MessageCompletion done)
{
    // Message and progress are copied, since the caller's references may be gone when a worker
    // starts. The chat is held by a bare pointer and must outlive the work.
    inBackground([=, this] { return fetchMessage(message, progress); }, asker, forMessage(message, done));
}

CPOutcome CPChatManager::fetchMessageThumbnail(const CPMessagePtr &message, const CPChatProgress &progress)
{
    return parts->downloads.fetchMessage(message, false, progress);
}

void CPChatManager::asyncFetchMessageThumbnail(const CPMessagePtr &message, const CPChatProgress &progress)
{
    asyncFetchMessageThumbnail(message, progress, this, as(&ChatCore::didFetchMessageThumbnail));
}

void CPChatManager::asyncFetchMessageThumbnail(const CPMessagePtr &message, const CPChatProgress &progress,
                                               const QObject *asker, MessageCompletion done)
{
    inBackground([=, this] { return fetchMessageThumbnail(message, progress); }, asker, forMessage(message, done));
}

QString CPChatManager::remoteUrlForMessageBody(CPMessageBody body)
{
    const CPChatFile *file = fileOf(body);
    if (!file)
        return {};
    // Decoding first keeps existing escapes from being escaped again: "/a%20b c" becomes "/a b c"
    // and then "/a%20b%20c", where encoding alone would give "%2520". The listed characters stay
    // plain, so an escaped slash comes out as "/".
    return QUrl::toPercentEncoding(QUrl::fromPercentEncoding(file->remotePath.toUtf8()), ":/?@!$&'()*+,;=");
}

CPOutcome CPChatManager::forwardMessage(const CPMessagePtr &, const QJsonObject &, const QString &, CPMessageType)
{
    return errors::FeatureNotImplemented;
}

void CPChatManager::asyncForwardMessage(const CPMessagePtr &message, const QJsonObject &ext, const QString &to,
                                        CPMessageType type, const MessageCompletion &done)
{
    // Done is called before this returns, on the caller's thread, with a null message.
    forMessage(nullptr, done)(forwardMessage(message, ext, to, type));
}

void CPChatManager::asyncFetchRobotsFromServerWithCompletion(
    const std::function<void(const QList<CPRobot> &)> &done) const
{
    if (done)
        done(robotList());
}
