#include "messaging/chat/CPChatManager.h"

#include "messaging/base/TextUtils.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"

CPChatManager::CPChatManager(CPDeviceManager &deviceManager) : deviceManager(deviceManager)
{
    connect(&deviceManager, &CPDeviceManager::didConnectionChanged, this, [this](CPConnectionType now) {
        const bool isConnected = now != CPConnectionType::None;
        messageSendBuffer.didConnectionStateChanged(isConnected);
        emit didConnectionStateChanged(isConnected);
    });
    connect(&offlineMessageBuffer, &CPOfflineMessageBuffer::didUnreadMessagesCountChanged, &conversations,
            &Conversations::didUnreadMessagesCountChanged);
}

CPChatManager::Outcome CPChatManager::loginWithUsername(const QString &username, const QString &password)
{
    std::unique_lock lock(loginOrOffLock);
    if (isLoggedIn())
        return errors::TooManyOperationsLoggedIn;
    const Outcome error = openAccount(cp_trimWhiteSpace(username).toLower(), cp_trimWhiteSpace(password));
    if (error)
        CPConfigManager::shareManager().loginInfo = CPLoginInfo();
    lock.unlock();
    if (!error)
        conversations.loadAllConversationsFromDatabaseWithAppend2Chat(true);
    messageSendBuffer.didLoginWithInfo(error);
    return error;
}

CPChatManager::Outcome CPChatManager::openAccount(const QString &username, const QString &password)
{
    CPConfigManager &manager = CPConfigManager::shareManager();
    if (deviceManager.currentConnectionType() == CPConnectionType::None)
        return errors::NetworkNotConnected;
    if (username.isEmpty() || password.isEmpty())
        return errors::AuthenticationFailure;
    if (cp_isChinese(username))
        return errors::InvalidUsernameChinese;
    if (!cp_isAppkey(manager.appkey()))
        return errors::ConfigInvalidAppKey;

    const CPLoginInfo last = settingsfile::loadSDKLoginInfo();
    const QString token = last.username == username && last.password == password ? last.token : QString();
    manager.loginInfo = {username, password, token};
    if (const Outcome error = token.isEmpty() ? manager.fetchTokenFromServer() : std::nullopt)
        return error;
    return DXDBManager::openChirpaDatabaseWithAccount(username);
}

CPChatManager::Outcome CPChatManager::logoffWithError()
{
    const std::lock_guard lock(loginOrOffLock);
    if (!isLoggedIn())
        return errors::ServerNotLogin;
    conversations.changeAllDeliveringMessageToFailed();
    offlineMessageBuffer.resetOfflineMessageBuffer();
    DXDBManager::closeChirpaDatabase();
    CPConfigManager &manager = CPConfigManager::shareManager();
    manager.loginInfo = CPLoginInfo();
    manager.servers.cleanAllServersHosts();
    settingsfile::deleteLoginInfo();
    // Last, so that the sends that go on find nobody signed in.
    messageSendBuffer.clearAllBuffer();
    return {};
}

void CPChatManager::asyncLoginWithUsername(const QString &username, const QString &password)
{
    asyncLoginWithUsername(username, password, this, [this](const Outcome &error) { emit didLoginWithInfo(error); });
}

void CPChatManager::asyncLoginWithUsername(const QString &username, const QString &password, const QObject *asker,
                                           Completion done)
{
    inBackground([=, this] { return loginWithUsername(username, password); }, asker, std::move(done));
}

void CPChatManager::asyncLogoff()
{
    asyncLogoffWithCompletion(this, [this](const Outcome &error) { emit didLogoffWithError(error); });
}

void CPChatManager::asyncLogoffWithCompletion(const QObject *asker, Completion done)
{
    inBackground([this] { return logoffWithError(); }, asker, std::move(done));
}

bool CPChatManager::isLoggedIn() const { return !DXDBManager::sharedInstance().loginAccount().isEmpty(); }

void CPChatManager::sendPromptKey(const QString &key)
{
    if (const QString prompt = text(key); prompt != key)
        emit didReceivePromptStr(prompt);
}
