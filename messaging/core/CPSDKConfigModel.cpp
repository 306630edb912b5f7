/*
 * Fills the configuration from one table that links each key to a field. load() takes a value from
 * the enciphered property list or else from the general configuration, and apply() later lays the
 * options of a registration over it. Both go through set(), so an empty value leaves the field as
 * it was.
 */
#include "messaging/core/CPSDKConfigModel.h"

#include "messaging/util/Cipher.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QFile>

#include <variant>

namespace {

using Config = CPSDKConfigModel;

struct Entry {
    const char *key;
    /// The option of a registration that changes the field; null when none may.
    const char *option;
    // The member pointer carries the type of its field, so set() can convert to it without a case
    // for each key.
    std::variant<QString Config::*, qint64 Config::*, bool Config::*> field;
};

// A new setting needs a line here to be read at all, and an option name to be changeable at
// registration.
const Entry entries[] = {
    {"CHIRPA_APPKEY", nullptr, &Config::appkey},
    {"CHIRPA_LOGIN_RESOURCE", nullptr, &Config::loginResource},
    {"CHIRPA_CHAT_DOMAIN", "CHIRPA_CHAT_DOMAIN", &Config::chatDomain},
    {"CHIRPA_GROUP_DOMAIN", "CHIRPA_GROUP_DOMAIN", &Config::groupDomain},
    {"CHIRPA_BOT_ADDRESS", nullptr, &Config::botAddress},
    {"CHIRPA_ENABLE_IP_ACCESS", "CHIRPA_ENABLE_IP_ACCESS", &Config::enableIPAccess},
    {"CHIRPA_DNS_ADDRESS", "CHIRPA_CONFIG_DNSADDRESS", &Config::dnsAddress},
    {"CHIRPA_DNS_SERVER_ID", "CHIRPA_CONFIG_DNSSERVERID", &Config::dnsServerId},
    {"CHIRPA_USING_HTTPS", "CHIRPA_CONFIG_USEHTTPS", &Config::usingHttps},
    {"CHIRPA_API_ADDRESS", "CHIRPA_API_ADDRESS", &Config::apiAddress},
    {"CHIRPA_IM_ADDRESS", "CHIRPA_IM_ADDRESS", &Config::imAddress},
    {"CHIRPA_IM_PORT", "CHIRPA_IM_PORT", &Config::imPort},
    {"CHIRPA_USING_SSL", nullptr, &Config::usingSSL},
    {"CHIRPA_ENABLE_XMPP_COMPRESSION", nullptr, &Config::enableXMPPCompression},
    {"CHIRPA_PING_INTERVAL_WIFI", "CHIRPA_PING_INTERVAL_WIFI", &Config::pingIntervalWIFI},
    {"CHIRPA_PING_INTERVAL_WWAN", "CHIRPA_PING_INTERVAL_WWAN", &Config::pingIntervalWWAN},
    {"CHIRPA_ENABLE_CONSOLE_LOGGER", "CHIRPA_CONFIG_ENABLECONSOLELOGGER", &Config::enableConsoleLogger},
};

void set(Config &config, const Entry &entry, const QVariant &value)
{
    // A missing entry reads as empty text too. False and 0 do not, so they are set.
    if (value.toString().isEmpty())
        return;
    std::visit([&](auto field) {
        // Text is converted by QVariant: "0" and "false" switch a bool off.
        config.*field = value.value<std::remove_reference_t<decltype(config.*field)>>();
    }, entry.field);
}

/// Deciphered in memory only.
QVariantMap ownEntries()
{
    QFile file(folders::library() + "/SDKConfig.plist");
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const auto plain = cipher::decrypt(file.readAll());
    // A file that cannot be deciphered or parsed counts as one without entries.
    return propertylist::parse(plain.value_or(QByteArray())).value_or(QVariant()).toMap();
}

}

CPSDKConfigModel CPSDKConfigModel::load()
{
    // Earlier installations left a readable copy here.
    QFile::remove(folders::temporary() + "/sdkconfig_decrypted.plist");
    CPSDKConfigModel config;
    const QVariantMap own = ownEntries();
    // The fallback serves for absent keys only; one present but empty hides it, and the field
    // keeps its default.
    for (const Entry &entry : entries)
        set(config, entry, own.value(entry.key, configuration::text(entry.key)));
    return config;
}

void CPSDKConfigModel::apply(const QVariantMap &options)
{
    for (const Entry &entry : entries)
        if (entry.option)
            set(*this, entry, options.value(entry.option));
}
