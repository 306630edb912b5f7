#pragma once

#include <QVariantMap>

/// The account that is signing in or signed in.
struct CPLoginInfo {
    QString username = {};
    QString password = {};
    QString token = {};

    /// What the link adds for as long as it is logged in; never stored.
    QString jid = {};
    QString resource = {};
    qint64 lastLoginTime = 0; // in milliseconds since 1970
};

enum class ChatOption {
    AutoLogin,
    AutoAcceptGroupInvitation,
    AutoFetchBuddyList,
    AutoLeaveChatroomWhenLogin,
    AutoDeleteConversationWhenLeaveGroup,
};

/// The engine's settings file, beside the accounts' stores and common to them all: who signed in last, how the chat
/// behaves, and which version of its contact list each account has. Any thread may use it.
namespace settingsfile {

/// Password and token lie enciphered in the file.
CPLoginInfo loadSDKLoginInfo();
/// What is empty leaves the stored value as it is.
void updateLoginInfo(const CPLoginInfo &info);
void deleteLoginInfo();

bool isOn(ChatOption option);
void turn(ChatOption option, bool on);
inline void updateAotoLogin(bool on) { turn(ChatOption::AutoLogin, on); }
inline void updateAutoAcceptGroupInvitation(bool on) { turn(ChatOption::AutoAcceptGroupInvitation, on); }
inline void updateAutoFetchBuddyList(bool on) { turn(ChatOption::AutoFetchBuddyList, on); }
inline void updateAutoLeaveChatroomWhenLogin(bool on) { turn(ChatOption::AutoLeaveChatroomWhenLogin, on); }

/// The options and the "PushNickname" that were ever set, under the keys of the file.
QVariantMap loadSDKSettingInfo();
/// Takes "AutoLogin", "AutoAcceptGroupInvitation" and "PushNickname" from such a dictionary, and nothing else.
void updateSettingInfo(const QVariantMap &settings);

/// The name shown in push notifications. An empty one changes nothing.
QString pushNickname();
void updateNick(const QString &nickname);

/// Empty when the account has none yet.
QString loadRosterVersionForLoginAccount(const QString &account);
void updateRosterVersion(const QString &version, const QString &account);

}
