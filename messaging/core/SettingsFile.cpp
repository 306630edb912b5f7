#include "messaging/core/SettingsFile.h"

#include "messaging/core/CPLogServer.h"
#include "messaging/util/Cipher.h"
#include "messaging/util/DirectoryUtils.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QFileInfo>

#include <mutex>

namespace settingsfile {
namespace {

/// In the order of ChatOption.
constexpr struct {
    const char *key;
    bool isOnAtFirst;
} options[] = {{"AutoLogin", false},
               {"AutoAcceptGroupInvitation", true},
               {"AutoFetchBuddyList", false},
               {"AutoLeaveChatroomWhenLogin", true}};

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

QString rosterKey(const QString &account) { return "RosterVersion_" + account; }

}

CPLoginInfo loadSDKLoginInfo()
{
    const std::lock_guard guard(lock);
    const QVariantMap stored = read();
    return {stored["username"].toString(), cipher::decryptText(stored["password"].toString()),
            cipher::decryptText(stored["token"].toString())};
}

void updateLoginInfo(const CPLoginInfo &info)
{
    QVariantMap changes;
    if (!info.username.isEmpty())
        changes.insert("username", info.username);
    if (!info.password.isEmpty())
        changes.insert("password", cipher::encryptText(info.password));
    if (!info.token.isEmpty())
        changes.insert("token", cipher::encryptText(info.token));
    change(changes);
}

void deleteLoginInfo()
{
    if (QFileInfo::exists(path()))
        change({{"username", ""}, {"password", ""}, {"token", ""}});
}

bool isOn(ChatOption option)
{
    const auto &[key, isOnAtFirst] = options[int(option)];
    const QVariant stored = value(key);
    return stored.isValid() ? stored.toBool() : isOnAtFirst;
}

void turn(ChatOption option, bool on) { change({{options[int(option)].key, on}}); }

QString pushNickname() { return value("PushNickname").toString(); }

void updateNick(const QString &nickname)
{
    if (!nickname.isEmpty())
        change({{"PushNickname", nickname}});
}

QString loadRosterVersionForLoginAccount(const QString &account) { return value(rosterKey(account)).toString(); }

void updateRosterVersion(const QString &version, const QString &account)
{
    if (!account.isEmpty())
        change({{rosterKey(account), version}});
}

}
