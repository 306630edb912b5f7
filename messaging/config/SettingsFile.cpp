#include "messaging/config/SettingsFile.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/Cipher.h"
#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QFileInfo>

#include <mutex>
#include <span>

namespace settingsfile {
namespace {

// In the order of ChatOption.
constexpr struct Option {
    const char *key;
    bool isOnAtFirst;
} options[] = {{"AutoLogin", false},
               {"AutoAcceptGroupInvitation", true},
               {"AutoFetchBuddyList", false},
               {"AutoLeaveChatroomWhenLogin", true},
               {"AutoDeleteConversationWhenLeaveGroup", true}};

constexpr char nicknameKey[] = "PushNickname";

std::mutex lock;

QString path() { return DirectoryUtils::storeDir() + "/chirpaConfig.plist"; }

QVariantMap read()
{
    const QString file = path();
    const auto stored = propertylist::read(file);
    if (!stored && QFileInfo(file).size() > 0)
        folders::setAside(file);
    return stored.value_or(QVariant()).toMap();
}

QVariant value(const QString &key)
{
    const std::lock_guard guard(lock);
    return read().value(key);
}

void change(const QVariantMap &changes)
{
    const std::lock_guard guard(lock);
    const QVariantMap before = read();
    QVariantMap values = before;
    values.insert(changes);
    if (values != before && !propertylist::write(path(), values))
        qCCritical(chirpa, "the settings could not be written");
}

// What the dictionary says of these options and of the nickname.
QVariantMap chosen(const QVariantMap &all, std::span<const Option> wanted)
{
    QVariantMap settings;
    for (const Option &option : wanted)
        if (const QVariant on = all[option.key]; !on.isNull())
            settings.insert(option.key, on.toBool());
    if (const QString nickname = all[nicknameKey].toString(); !nickname.isEmpty())
        settings.insert(nicknameKey, nickname);
    return settings;
}

QString rosterKey(const QString &account) { return "RosterVersion_" + account; }

}

CPLoginInfo loadSDKLoginInfo()
{
    const std::lock_guard guard(lock);
    const QVariantMap stored = read();
    return {stored["username"].toString(), CPAES256Base64Decrypt(stored["password"].toString()),
            CPAES256Base64Decrypt(stored["token"].toString())};
}

void updateLoginInfo(const CPLoginInfo &info)
{
    QVariantMap changes;
    if (!info.username.isEmpty())
        changes.insert("username", info.username);
    if (!info.password.isEmpty())
        changes.insert("password", CPAES256Base64Encrypt(info.password));
    if (!info.token.isEmpty())
        changes.insert("token", CPAES256Base64Encrypt(info.token));
    change(changes);
}

void deleteLoginInfo()
{
    if (QFileInfo::exists(path()))
        change({{"username", ""}, {"password", ""}, {"token", ""}, {nicknameKey, ""}});
}

bool isOn(ChatOption option)
{
    const auto &[key, isOnAtFirst] = options[int(option)];
    const QVariant stored = value(key);
    return stored.isValid() ? stored.toBool() : isOnAtFirst;
}

void turn(ChatOption option, bool on) { change({{options[int(option)].key, on}}); }

QVariantMap loadSDKSettingInfo()
{
    const std::lock_guard guard(lock);
    return chosen(read(), std::span(options));
}

void updateSettingInfo(const QVariantMap &settings) { change(chosen(settings, std::span(options).first(2))); }

QString pushNickname() { return value(nicknameKey).toString(); }

void updateNick(const QString &nickname) { updateSettingInfo({{nicknameKey, nickname}}); }

QString loadRosterVersionForLoginAccount(const QString &account) { return value(rosterKey(account)).toString(); }

void updateRosterVersion(const QString &version, const QString &account)
{
    if (!account.isEmpty())
        change({{rosterKey(account), version}});
}

}
