/*
 * Holds the options of the chat in memory and writes changes through to the settings. Some are
 * written only while an account is logged in, others at once, and loading fills the memory without
 * writing anything back.
 */
#include "messaging/chat/ChatOptions.h"

#include "messaging/chat/ChatCore.h"
#include "messaging/config/CPConfigManager.h"

CPOutcome ChatOptions::setApnsNickname(const QString &name)
{
    // The first extension that fails ends the call with the old nickname still in place, in memory
    // and in the settings. While logged out no extension is asked and the name changes in memory
    // only.
    for (ChatExtension *extension : chat.extensions())
        if (const CPOutcome error = chat.isLoggedIn() ? extension->updateNickname(name) : CPOutcome())
            return error;
    nickname = name;
    // Else the next start would bring back the one before.
    if (chat.isLoggedIn())
        settingsfile::updateNick(name);
    return {};
}

void ChatOptions::setIsAutoLoginEnabled(bool on)
{
    // While logged out the call has no effect, not even in memory.
    if (chat.isLoggedIn() && on != autoLogin)
        saveAutoLoginEnabledToDB(on);
}

void ChatOptions::setIsAutoAcceptGroupInvitation(bool on)
{
    // The exchange has to stand first: behind a failed login check it would be skipped, and the
    // new value lost from memory as well.
    if (autoAccept.exchange(on) != on && chat.isLoggedIn())
        settingsfile::updateAutoAcceptGroupInvitation(on);
}

void ChatOptions::setIsAutoFetchBuddyList(bool on)
{
    // exchange() returns the old value, so setting true twice over false writes once.
    if (autoFetch.exchange(on) != on)
        settingsfile::updateAutoFetchBuddyList(on);
}

void ChatOptions::setIsAutoLeaveChatroomWhenLogin(bool on)
{
    if (autoLeave.exchange(on) != on)
        settingsfile::updateAutoLeaveChatroomWhenLogin(on);
}

void ChatOptions::setIsAutoDeleteConversationWhenLeaveGroup(bool on)
{
    if (autoDelete.exchange(on) != on)
        settingsfile::turn(ChatOption::AutoDeleteConversationWhenLeaveGroup, on);
}

bool ChatOptions::isUseIp() const { return CPConfigManager::shareManager().sdkConfig().enableIPAccess; }

void ChatOptions::setIsUseIp(bool on) { CPConfigManager::shareManager().servers.setIsUseIp(on); }

int ChatOptions::offlineMessageCacheSeconds() const { return chat.offlineMessageBuffer.offlineMessageCacheSeconds(); }

void ChatOptions::setOfflineMessageCacheSeconds(int seconds)
{
    chat.offlineMessageBuffer.setOfflineMessageCacheSeconds(seconds);
}

void ChatOptions::loadSDKOptionsFromDatabase()
{
    // Assigned directly, as the setters would write each value back or, for the automatic login,
    // ignore it while logged out.
    autoLogin = settingsfile::isOn(ChatOption::AutoLogin);
    autoAccept = settingsfile::isOn(ChatOption::AutoAcceptGroupInvitation);
    autoFetch = settingsfile::isOn(ChatOption::AutoFetchBuddyList);
    autoLeave = settingsfile::isOn(ChatOption::AutoLeaveChatroomWhenLogin);
    autoDelete = settingsfile::isOn(ChatOption::AutoDeleteConversationWhenLeaveGroup);
    nickname = settingsfile::pushNickname();
}

void ChatOptions::saveSDKOptionsToDB() const
{
    // The nickname and the group option may have changed while logged out, when their setters
    // write nothing. The options missing here are written by their setters at every change.
    settingsfile::updateSettingInfo({{"AutoAcceptGroupInvitation", isAutoAcceptGroupInvitation()},
                                     {"AutoLogin", isAutoLoginEnabled()},
                                     {"PushNickname", nickname()}});
}

void ChatOptions::saveAutoLoginEnabledToDB(bool on)
{
    // Asks for no login, so beginAutoLogin() can switch the option off before there is one.
    autoLogin = on;
    settingsfile::updateAotoLogin(on);
}
