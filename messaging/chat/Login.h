#pragma once

#include "messaging/chat/ChatOptions.h"
#include "messaging/chat/LinkLogin.h"

/// The road from a name and a password to an account with a token, an open store and a link, and the road back.
/// Only here does the login state change.
class Login
{
public:
    Login(ChatCore &chat, ChatOptions &options) : chat(chat), options(options), link(chat) {}

    CPLoginResult login(const QString &username, const QString &password);
    CPLoginResult logoff(bool unbindDevice);

    /// The account of an automatic login that found no network or no server, once.
    std::optional<CPLoginInfo> takeRetry();

    /// Settles what is on its way and forgets the account; its store stays open.
    void clearMemoryInfo();
    /// The same for good: what the link still brings is for no account.
    void stop();

private:
    using State = ChatCore::LoginState;

    CPOutcome begin();
    CPOutcome takeSteps(const CPLoginInfo &given);
    CPLoginResult succeed();
    void fail(const CPLoginInfo &given, const CPError &error);
    CPOutcome beginLogoff(bool unbindDevice, bool &hasLink);
    void leave();
    void tell(void (ChatExtension::*event)());

    ChatCore &chat;
    ChatOptions &options;
    LinkLogin link;
    /// A logoff says that it has begun before it waits for this, so that a login gives up after its present step.
    std::mutex loginOrOffLock;
    Shared<std::optional<CPLoginInfo>> retry;
};
