#pragma once

#include "messaging/base/CPError.h"
#include "messaging/base/Shared.h"

#include <atomic>

class ChatCore;

/// The switches that the application sets and the engine consults. Any thread may call.
class ChatOptions
{
public:
    explicit ChatOptions(ChatCore &chat) : chat(chat) { loadSDKOptionsFromDatabase(); }

    /// The name shown in push notifications. While logged in it changes only when the server takes it: that waits.
    QString apnsNickname() const { return nickname(); }
    CPOutcome setApnsNickname(const QString &name);

    /// The setter changes nothing unless an account is logged in.
    bool isAutoLoginEnabled() const { return autoLogin; }
    void setIsAutoLoginEnabled(bool on);

    /// Set before a login, it is kept by the next one.
    bool isAutoAcceptGroupInvitation() const { return autoAccept; }
    void setIsAutoAcceptGroupInvitation(bool on);

    bool isAutoFetchBuddyList() const { return autoFetch; }
    void setIsAutoFetchBuddyList(bool on);

    bool isAutoLeaveChatroomWhenLogin() const { return autoLeave; }
    void setIsAutoLeaveChatroomWhenLogin(bool on);

    bool isAutoDeleteConversationWhenLeaveGroup() const { return autoDelete; }
    void setIsAutoDeleteConversationWhenLeaveGroup(bool on);

    /// Server discovery. Once switched here it stays so, but for private servers, which it would not find.
    bool isUseIp() const;
    void setIsUseIp(bool on);

    // These hold until the program ends.

    /// Whether senders are told that their messages have arrived.
    bool shouldSendDeliveryNotification() const { return tellsDelivery; }
    void enableDeliveryNotification() { tellsDelivery = true; }
    void disableDeliveryNotification() { tellsDelivery = false; }

    int offlineMessageCacheSeconds() const;
    void setOfflineMessageCacheSeconds(int seconds);

    /// The same under older names.
    CPOutcome setNickname(const QString &name) { return setApnsNickname(name); }
    void enableAutoLogin() { setIsAutoLoginEnabled(true); }
    void disableAutoLogin() { setIsAutoLoginEnabled(false); }
    bool autoFetchBuddyList() const { return autoFetch; }
    void setAutoFetchBuddyList(bool on) { setIsAutoFetchBuddyList(on); }
    void enableAutoFetchBuddyList() { setIsAutoFetchBuddyList(true); }
    void disableAutoFetchBuddyList() { setIsAutoFetchBuddyList(false); }
    void enableUseIp() { setIsUseIp(true); }
    void disableUseIp() { setIsUseIp(false); }
    void enableAutoLeaveChatroom() { setIsAutoLeaveChatroomWhenLogin(true); }
    void disableAutoLeaveChatroom() { setIsAutoLeaveChatroomWhenLogin(false); }
    void enableAutoDeleteConversatonWhenLeaveGroup() { setIsAutoDeleteConversationWhenLeaveGroup(true); }
    void disableAutoDeleteConversatonWhenLeaveGroup() { setIsAutoDeleteConversationWhenLeaveGroup(false); }

    // For the engine.

    void loadSDKOptionsFromDatabase();
    void saveSDKOptionsToDB() const;
    /// Whether or not an account is logged in.
    void saveAutoLoginEnabledToDB(bool on);

    /// Written without asking the server.
    Shared<QString> nickname;

private:
    ChatCore &chat;
    std::atomic<bool> autoLogin, autoAccept, autoFetch, autoLeave, autoDelete, tellsDelivery;
};
