/*
 * Builds addresses as application key, underscore, name, at sign and domain, and takes them apart
 * by the same rule. The key and the domains are read from CPConfigManager at each call, so results
 * follow the current configuration.
 */
#include "messaging/config/CPUsernameConverter.h"

#include "messaging/config/CPConfigManager.h"

namespace CPUsernameConverter {
namespace {

CPSDKConfigModel config() { return CPConfigManager::shareManager().sdkConfig(); }

QString prefix() { return CPConfigManager::shareManager().appkey() + "_"; }

QString toAddress(const QString &name, const QString &domain)
{
    return name.isEmpty() ? QString() : prefix() + name + "@" + domain;
}

QString toName(const QString &address, const QString &domain)
{
    const QString node = address.section('@', 0, 0), start = prefix();
    const bool isInDomain = node == address || address.section('@', 1).compare(domain, Qt::CaseInsensitive) == 0;
    return isInDomain && node.startsWith(start, Qt::CaseInsensitive) ? node.mid(start.size()) : QString();
}

}

QString username2Key(const QString &username)
{
    const CPSDKConfigModel config = CPUsernameConverter::config();
    return username == "bot" ? config.botAddress : toAddress(username, config.chatDomain);
}

QString key2Username(const QString &address)
{
    const CPSDKConfigModel config = CPUsernameConverter::config();
    // Without a configured bot address an empty address would equal it and pass for the bot.
    return !address.isEmpty() && address == config.botAddress ? "bot" : toName(address, config.chatDomain);
}

QString groupId2Key(const QString &groupId) { return toAddress(groupId, config().groupDomain); }

QString groupId2Key(const QString &groupId, const QString &nickname)
{
    return groupId.isEmpty() || nickname.isEmpty() ? QString() : groupId2Key(groupId) + "/" + nickname;
}

QString key2GroupId(const QString &address) { return toName(address, config().groupDomain); }

QString key2Chatter(const QString &address)
{
    return address.endsWith('@' + config().groupDomain, Qt::CaseInsensitive) ? key2GroupId(address)
                                                                             : key2Username(address);
}

}
