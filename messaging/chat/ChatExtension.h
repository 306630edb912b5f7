#pragma once

#include "messaging/base/CPError.h"
#include "messaging/message/CPMessage.h"

/// How push, groups, contacts and whatever else lives on the account take part in its life, without the chat manager
/// knowing them: they add themselves with CPChatManager::addExtension() and override what concerns them.
class ChatExtension
{
public:
    // In the order of an account's life, on the thread that logs in or off, which they may hold up.

    /// The login has a token and an open store; the link comes next.
    virtual void willConnect() {}
    virtual void didLogin() {}
    /// The application wants what the store holds, perhaps before the login has ended.
    virtual void loadFromStore() {}
    /// An error stops the logoff.
    virtual CPOutcome unbindDevice() { return {}; }
    /// The link is still as it was.
    virtual void willLogoff() {}
    /// Forget the account, and end whatever waits for an answer. Also when the program ends.
    virtual void clearMemory() {}
    virtual void didLogoff() {}

    // On "chat_queue".

    /// After the acknowledgements and messages that had waited.
    virtual void didReconnect() {}
    /// The account has logged in elsewhere, or was removed.
    virtual void didLoseAccount() {}
    /// Whether the account is in that group or chat room, and is not leaving it. Only then are its messages shown.
    virtual bool isJoined(const QString & /*id*/, CPMessageType) { return false; }
    /// Asked first about each message of a group. Who answers true has something to find out or to finish before, and
    /// calls goOn afterwards, on the same queue and in the order asked, with whether it could find out.
    virtual bool holdsBack(const QString & /*groupId*/, const std::function<void(bool isCertain)> & /*goOn*/)
    {
        return false;
    }
    /// A command that is taken does not reach the application.
    virtual bool takesCommand(const CPMessagePtr &) { return false; }

    // On any thread.

    /// A message is about to go there; what it needs may be waited for.
    virtual void willSendTo(const ConversationId &) {}
    /// Empty when the account goes by no other name there.
    virtual QString nickForAccount(const QString & /*account*/, const QString & /*groupId*/) { return {}; }
    /// Tells the server the name to show in push notifications, and waits for that.
    virtual CPOutcome updateNickname(const QString &) { return {}; }
    /// Whether the server has named these since the login, so that those of an older store are out of date.
    virtual bool hasFetchedGroups() const { return false; }
    virtual bool hasFetchedIgnoredGroups() const { return false; }

protected:
    ~ChatExtension() = default;
};
