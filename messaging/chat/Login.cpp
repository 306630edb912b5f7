#include "messaging/chat/Login.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/TextUtils.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/store/DXDBManager.h"

namespace {

CPConfigManager &manager() { return CPConfigManager::shareManager(); }

CPOutcome validateLoginInput(const CPLoginInfo &given)
{
    if (given.username.isEmpty() || given.password.isEmpty())
        return errors::AuthenticationFailure;
    if (cp_isChinese(given.username))
        return errors::InvalidUsernameChinese;
    if (!cp_isAppkey(manager().appkey()))
        return errors::ConfigInvalidAppKey;
    return {};
}

CPOutcome loginRest(const CPLoginInfo &given)
{
    return manager().takeAccount(given) ? CPOutcome() : manager().fetchTokenFromServer();
}

}

CPLoginResult Login::login(const QString &username, const QString &password)
{
    const CPLoginInfo given{cp_trimWhiteSpace(username).toLower(), cp_trimWhiteSpace(password)};
    qCInfo(chirpa, "begin login username:%s--", qPrintable(given.username));
    if (const CPOutcome refusal = begin())
        return {.error = refusal};
    // The network's return must not bring another account into this login.
    retry = std::nullopt;

    const std::lock_guard lock(loginOrOffLock);
    manager().chatLoginBeginDate = QDateTime::currentDateTime();
    const CPOutcome error = takeSteps(given);
    manager().chatLoginBeginDate = QDateTime();
    if (error && chat.state == State::LoggingIn)
        fail(given, *error);
    // A logoff that came in between clears up.
    if (State running = State::LoggingIn;
        !chat.state.compare_exchange_strong(running, error ? State::LoggedOut : State::LoggedIn))
        return {};
    return error ? CPLoginResult{.error = error} : succeed();
}

CPOutcome Login::begin()
{
    State found = State::LoggedOut;
    if (chat.state.compare_exchange_strong(found, State::LoggingIn))
        return {};
    return found == State::LoggingIn ? errors::TooManyOperationsLoggingIn
        : found == State::LoggingOff ? errors::TooManyOperationsLoggingOff
                                     : errors::TooManyOperationsLoggedIn;
}

CPOutcome Login::takeSteps(const CPLoginInfo &given)
{
    const std::function<CPOutcome()> steps[] = {
        [&] { return chat.hasNetwork() ? CPOutcome() : errors::NetworkNotConnected; },
        [&] {
            const bool needsHosts = options.isUseIp() && !options.isAutoLoginEnabled();
            return needsHosts ? manager().servers.fetchHostsFromServer() : CPOutcome();
        },
        [&] { return validateLoginInput(given); },
        [&] { return loginRest(given); },
        [&] { return DXDBManager::openChirpaDatabaseWithAccount(given.username); },
        [&] {
            // Before the link, whose first acknowledgements look for their conversations.
            chat.conversations.loadAllConversationsFromDatabaseWithAppend2Chat(true);
            tell(&ChatExtension::willConnect);
            return CPOutcome();
        },
        [&] {
            const CPLoginInfo before = manager().loginInfo();
            const CPOutcome error = link.login(given, options.isAutoLoginEnabled());
            // An answer that comes too late must not log the link in.
            if (error && chat.state == State::LoggingIn && !link.logoff())
                manager().loginInfo = before;
            return error;
        }};
    for (const auto &step : steps)
        if (const CPOutcome error = chat.state == State::LoggingIn ? step() : errors::TooManyOperationsCancelled)
            return error;
    return {};
}

CPLoginResult Login::succeed()
{
    retry = std::nullopt;
    options.saveSDKOptionsToDB();
    tell(&ChatExtension::didLogin);
    return {.info = manager().loginInfo()};
}

void Login::fail(const CPLoginInfo &given, const CPError &error)
{
    qCCritical(chirpa, "error:%s", qPrintable(error.description));
    if (error.errorCode == errors::TooManyOperationsCancelled.code)
        return;
    // What is open of the account itself may be on the screen, and needs no server.
    if (DXDBManager::sharedInstance().loginAccount() != given.username) {
        leave();
        DXDBManager::closeChirpaDatabase();
        manager().loginInfo = CPLoginInfo();
    }
    if (CPLoginResult{.error = error}.isRefused()) {
        options.saveAutoLoginEnabledToDB(false);
        settingsfile::deleteLoginInfo();
    } else if (options.isAutoLoginEnabled()) {
        retry = given;
    }
}

std::optional<CPLoginInfo> Login::takeRetry()
{
    if (chat.isLoggedIn() || chat.state == State::LoggingOff)
        return {};
    return retry.change([](auto &account) { return std::exchange(account, {}); });
}

CPLoginResult Login::logoff(bool unbindDevice)
{
    bool hasLink = false;
    if (const CPOutcome refusal = beginLogoff(unbindDevice, hasLink)) {
        qCCritical(chirpa, "error:%s", qPrintable(refusal->description));
        return {.error = refusal};
    }
    const std::lock_guard lock(loginOrOffLock);
    CPLoginResult result{.info = manager().loginInfo()};
    if (hasLink) {
        tell(&ChatExtension::willLogoff);
        result.error = link.logoff();
    }
    if (result.error) {
        qCCritical(chirpa, "error:%s", qPrintable(result.error->description));
        chat.state = State::LogoffFailed;
        return result;
    }
    options.saveAutoLoginEnabledToDB(false);
    leave();
    options.nickname = QString();
    DXDBManager::closeChirpaDatabase();
    // In this order, so that a token that arrives now is not written down again.
    manager().loginInfo = CPLoginInfo();
    settingsfile::deleteLoginInfo();
    manager().servers.cleanAllServersHosts();
    tell(&ChatExtension::didLogoff);
    chat.state = State::LoggedOut;
    return result;
}

CPOutcome Login::beginLogoff(bool unbindDevice, bool &hasLink)
{
    const State found = chat.state;
    if (found == State::LoggingOff)
        return errors::TooManyOperationsLoggingOff;
    if (found != State::LoggedOut && unbindDevice && !chat.hasNetwork())
        return errors::NetworkNotConnected;
    hasLink = found != State::LoggedOut || retry();
    const bool mayBeBound = hasLink && found != State::LoggingIn; // that comes after the login
    for (ChatExtension *extension : chat.extensions())
        if (const CPOutcome error = mayBeBound && unbindDevice ? extension->unbindDevice() : CPOutcome())
            return error;
    const State left = chat.state.exchange(State::LoggingOff);
    if (left == State::LoggingOff)
        return errors::TooManyOperationsLoggingOff;
    hasLink |= left != State::LoggedOut;
    if (left == State::LoggingIn)
        manager().endSession(); // it may be waiting for a server that says nothing
    link.interrupt();
    return {};
}

void Login::clearMemoryInfo()
{
    chat.state = State::LoggedOut;
    link.interrupt();
    leave();
    options.nickname = QString();
}

void Login::stop()
{
    clearMemoryInfo();
    manager().endEverySession();
}

void Login::leave()
{
    retry = std::nullopt;
    manager().endSession();
    chat.conversations.changeAllDeliveringMessageToFailed();
    chat.conversations.clear();
    chat.offlineMessageBuffer.resetOfflineMessageBuffer();
    chat.semaphoreTracker.removeAll();
    tell(&ChatExtension::clearMemory);
}

void Login::tell(void (ChatExtension::*event)())
{
    for (ChatExtension *extension : chat.extensions())
        (extension->*event)();
}
