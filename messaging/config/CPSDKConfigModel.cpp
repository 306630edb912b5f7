/*
 * Reads and changes the engine's configuration by one table, which ties each key to a field and
 * says whether registration or a private server may change it. load fills a model from the
 * deployment's entries and the enciphered file that keep writes, and the apply methods lay later
 * values over it. keep touches the file only, so a running model does not see the changes until
 * the file is read again.
 */
#include "messaging/config/CPSDKConfigModel.h"

#include "messaging/base/Cipher.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QFile>

#include <variant>

namespace {

using Config = CPSDKConfigModel;

struct Entry {
    const char *key;
    std::variant<QString Config::*, qint64 Config::*, bool Config::*> field;
    // Whether a private server names it, under the same key.
    bool isParameter = false;
    // The option that changes it in any registration.
    const char *option = nullptr;
};

// A new setting needs a row here for load to fill it; sdkVersion has none and keeps its default.
const Entry entries[] = {
    {"CHIRPA_APPKEY", &Config::appkey},
    {"CHIRPA_LOGIN_RESOURCE", &Config::loginResource},
    {"CHIRPA_BOT_ADDRESS", &Config::botAddress},
    {"CHIRPA_SERVICE_SENDER", &Config::serviceSender},
    {"CHIRPA_SERVICE", &Config::service},
    {"CHIRPA_ENABLE_DBENCRYPTION", &Config::enableDBEncryption},
    {"CHIRPA_USING_SSL", &Config::usingSSL},
    {"CHIRPA_IM_AUTHORITY", &Config::imAuthority},
    {"CHIRPA_ENABLE_XMPP_COMPRESSION", &Config::enableXMPPCompression},
    {"CHIRPA_CHAT_DOMAIN", &Config::chatDomain, true},
    {"CHIRPA_GROUP_DOMAIN", &Config::groupDomain, true},
    {"CHIRPA_ENABLE_IP_ACCESS", &Config::enableIPAccess, true},
    {"CHIRPA_API_ADDRESS", &Config::apiAddress, true},
    {"CHIRPA_IM_ADDRESS", &Config::imAddress, true},
    {"CHIRPA_IM_PORT", &Config::imPort, true},
    {"CHIRPA_PING_INTERVAL_WIFI", &Config::pingIntervalWIFI, true},
    {"CHIRPA_PING_INTERVAL_WWAN", &Config::pingIntervalWWAN, true},
    {"CHIRPA_DNS_ADDRESS", &Config::dnsAddress, false, "CHIRPA_CONFIG_DNSADDRESS"},
    {"CHIRPA_DNS_SERVER_ID", &Config::dnsServerId, false, "CHIRPA_CONFIG_DNSSERVERID"},
    {"CHIRPA_USING_HTTPS", &Config::usingHttps, false, "CHIRPA_CONFIG_USEHTTPS"},
    {"CHIRPA_ENABLE_CONSOLE_LOGGER", &Config::enableConsoleLogger, false, "CHIRPA_CONFIG_ENABLECONSOLELOGGER"},
};

void set(Config &config, const Entry &entry, const QVariant &value)
{
    // The field's own type picks the conversion: the text "5222" becomes 5222 for a qint64, and
    // "0", "false" or an empty text becomes false for a bool.
    std::visit([&](auto field) { config.*field = value.value<std::remove_reference_t<decltype(config.*field)>>(); },
               entry.field);
}

QString ownFile() { return folders::library() + "/SDKConfig.plist"; }

// Deciphered in memory only.
QVariantMap ownEntries()
{
    const auto plain = CPAES256Decrypt(folders::readFile(ownFile()));
    // A file that cannot be deciphered or parsed gives an empty map, and load then falls back to
    // the deployment's entries.
    return propertylist::parse(plain.value_or(QByteArray())).value_or(QVariant()).toMap();
}

}

CPSDKConfigModel CPSDKConfigModel::load()
{
    // Earlier installations left a readable copy here.
    QFile::remove(folders::temporary() + "/sdkconfig_decrypted.plist");
    CPSDKConfigModel config;
    const QVariantMap own = ownEntries();
    for (const Entry &entry : entries)
        set(config, entry, own.value(entry.key, configuration::text(entry.key)));
    return config;
}

bool CPSDKConfigModel::keep(const QVariantMap &changed)
{
    QVariantMap all = ownEntries();
    all.insert(changed);
    const auto enciphered = CPAES256Encrypt(propertylist::toXml(all));
    return enciphered && folders::writeFile(ownFile(), *enciphered);
}

void CPSDKConfigModel::cleanAndReinitConfig()
{
    // The file goes first, since load would read its entries back.
    QFile::remove(ownFile());
    *this = load();
}

void CPSDKConfigModel::applyOptions(const QVariantMap &options)
{
    for (const Entry &entry : entries) {
        const QVariant value = entry.option ? options.value(entry.option) : QVariant();
        const bool needsText = std::holds_alternative<QString Config::*>(entry.field);
        // A text field takes a string only, so a number or a missing option leaves it alone; the
        // other fields convert whatever is there.
        if (needsText ? value.typeId() == QMetaType::QString : value.isValid())
            set(*this, entry, value);
    }
}

void CPSDKConfigModel::applyParameters(const QVariantMap &parameters)
{
    // Discovery does not carry over from the deployment: it stays off unless the parameters turn
    // it on.
    enableIPAccess = false;
    for (const Entry &entry : entries)
        if (entry.isParameter && !parameters[entry.key].toString().isEmpty())
            set(*this, entry, parameters[entry.key]);
    applyOptions(parameters);
}

void CPSDKConfigModel::applyKeptIPAccess()
{
    if (const QVariant kept = ownEntries()["CHIRPA_ENABLE_IP_ACCESS"]; kept.isValid())
        enableIPAccess = kept.toBool();
}
