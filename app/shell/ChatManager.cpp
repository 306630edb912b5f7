/*
 * Signs in to and out of the messaging engine away from the caller's thread. Both calls run their
 * steps through QtConcurrent and hand the outcome, an error or nothing, to done in the manager's
 * own thread. A sign-in fetches the token, opens the account's database and loads its
 * conversations; whether someone is signed in is judged by the account of that database.
 */
#include "app/shell/ChatManager.h"

#include "messaging/conversation/Conversations.h"
#include "messaging/core/CPConfigManager.h"
#include "messaging/core/Chirpa.h"
#include "messaging/store/DXDBManager.h"

#include <QtConcurrentRun>

#include <mutex>

namespace {

std::mutex signing; // one sign-in or sign-out at a time

std::optional<CPError> login(const QString &username, const QString &password)
{
    const std::lock_guard guard(signing);
    if (Chirpa::sharedInstance().deviceManager.currentConnectionType() == CPConnectionType::None)
        return errors::NetworkNotConnected;
    if (username.isEmpty() || password.isEmpty())
        return errors::AuthenticationFailure;
    CPConfigManager &manager = CPConfigManager::shareManager();
    // Set before the token is fetched, as fetchTokenFromServer gets no arguments; a failure of
    // either step below empties it again.
    manager.loginInfo = {username, password, {}};
    std::optional<CPError> error = manager.fetchTokenFromServer();
    if (!error)
        error = DXDBManager::openChirpaDatabaseWithAccount(username);
    if (error)
        manager.loginInfo = CPLoginInfo();
    else
        Conversations::sharedInstance().loadAllConversationsFromDatabase(true);
    return error;
}

std::optional<CPError> logoff()
{
    const std::lock_guard guard(signing);
    if (!ChatManager::sharedInstance().isLoggedIn())
        return errors::ServerNotLogin;
    // The conversations are cleared while their database is still open.
    Conversations::sharedInstance().clear();
    DXDBManager::closeChirpaDatabase();
    CPConfigManager::shareManager().loginInfo = CPLoginInfo();
    settingsfile::deleteLoginInfo();
    return {};
}

}

ChatManager &ChatManager::sharedInstance()
{
    static ChatManager manager;
    return manager;
}

void ChatManager::asyncLoginWithUsername(const QString &username, const QString &password, const ChatCompletion &done)
{
    // A name typed as " Anna " signs in as "anna"; the password loses its outer spaces but keeps
    // its case.
    QtConcurrent::run(login, username.trimmed().toLower(), password.trimmed()).then(this, done);
}

void ChatManager::asyncLogoffWithUnbindDeviceToken(bool, const ChatCompletion &done)
{
    QtConcurrent::run(logoff).then(this, done);
}

bool ChatManager::isLoggedIn() const { return !DXDBManager::sharedInstance().loginAccount().isEmpty(); }
