#include "messaging/chat/LinkLogin.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/xmpp/XMPPManager.h"

using namespace std::chrono_literals;

LinkLogin::LinkLogin(ChatCore &chat) : chat(chat)
{
    const auto answered = [this](const CPLoginInfo &, const CPOutcome &error) {
        const std::lock_guard lock(mutex);
        answer = error;
        isAnswered = true;
        changed.notify_all();
    };
    const auto loggedOff = [this] {
        const std::lock_guard lock(mutex);
        isLoggedOff = true;
        changed.notify_all();
    };
    QObject::connect(&chat.link, &XMPPManager::didLoginWithInfo, &chat, answered, Qt::DirectConnection);
    QObject::connect(&chat.link, &XMPPManager::xmppDidLogoff, &chat, loggedOff, Qt::DirectConnection);
}

CPOutcome LinkLogin::login(const CPLoginInfo &info, bool isPersistent)
{
    deadline = Clock::now() + 180s;
    for (Clock::Duration pause = 5s;; pause += 10s) {
        const CPOutcome error = tryHosts(CPUsernameConverter::username2Key(info.username), info.password);
        if (!error || error->errorCode == errors::AuthenticationFailure.code || !isPersistent || isOver())
            return error;
        if (pause > 25s)
            return errors::ServerMaxCountExceeded;
        waitFor(pause, false);
        if (isOver())
            return errors::ServerTimeout;
    }
}

CPOutcome LinkLogin::tryHosts(const QString &jid, const QString &password)
{
    CPConfigManager &manager = CPConfigManager::shareManager();
    CPOutcome error = await([&] { return chat.link.loginWithJid(jid, password); });
    // A list that has run out is fetched anew, with the same hosts in it.
    QStringList tried;
    while (error && error->errorCode == errors::RequestRefused.code && manager.sdkConfig().enableIPAccess) {
        const auto next = manager.servers.getNextHostWithType(ServerType::IM);
        const auto *host = std::get_if<CPHostModel>(&next);
        if (!host || tried.contains(host->hostName() + ':' + host->port))
            break;
        tried << host->hostName() + ':' + host->port;
        error = await([&] { return chat.link.loginWithJid(jid, password, host->hostName(), host->chatPort()); });
    }
    return error;
}

CPOutcome LinkLogin::await(const std::function<CPOutcome()> &start)
{
    std::unique_lock lock(mutex);
    isAnswered = false;
    lock.unlock();
    if (const CPOutcome error = start())
        return error;
    if (!waitFor(Clock::Duration::max(), isAnswered))
        return errors::ServerTimeout;
    lock.lock();
    return answer;
}

bool LinkLogin::waitFor(Clock::Duration time, const bool &happened)
{
    std::unique_lock lock(mutex);
    Clock::waitFor(changed, lock, std::min(time, deadline - Clock::now()), [&] { return happened || isOver(); });
    return happened;
}

bool LinkLogin::isOver() const
{
    return chat.loginState() != ChatCore::LoginState::LoggingIn || Clock::now() >= deadline;
}

void LinkLogin::interrupt()
{
    const std::lock_guard lock(mutex);
    changed.notify_all();
}

CPOutcome LinkLogin::logoff()
{
    std::unique_lock lock(mutex);
    isLoggedOff = false;
    lock.unlock();
    chat.link.logoff();
    lock.lock();
    if (!Clock::waitFor(changed, lock, 20s, [this] { return isLoggedOff; }))
        return errors::ServerTimeout;
    return {};
}
