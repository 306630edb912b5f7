#include "app/session/ChatManager.h"

#include "messaging/Chirpa.h"
#include "messaging/config/SettingsFile.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/Background.h"

namespace {

CPChatManager &engine() { return Chirpa::sharedInstance().chatManager; }

}

ChatManager &ChatManager::sharedInstance()
{
    static ChatManager manager;
    return manager;
}

void ChatManager::asyncLoginWithUsername(const QString &username, const QString &password, const ChatCompletion &done)
{
    engine().asyncLoginWithUsername(username, password, this, done);
}

void ChatManager::asyncLogoffWithUnbindDeviceToken(bool, const ChatCompletion &done)
{
    groups.clear();
    engine().asyncLogoffWithCompletion(this, done);
}

bool ChatManager::isLoggedIn() const { return engine().isLoggedIn(); }

void ChatManager::setIsAutoFetchBuddyList(bool on) { settingsfile::turn(ChatOption::AutoFetchBuddyList, on); }

void ChatManager::setIsAutoLoginEnabled(bool on) { settingsfile::turn(ChatOption::AutoLogin, on); }

void ChatManager::asyncFetchMyGroupsList()
{
    DXDBManager &store = DXDBManager::sharedInstance();
    const QString account = store.loginAccount();
    const auto keep = [=, this, &store](const QList<CPGroupPtr> &stored) {
        if (store.loginAccount() == account)
            groups = stored;
    };
    inBackground([=, &store] { return store.groups.fetchAllGroupsForAccount(account); }, this, keep);
}
