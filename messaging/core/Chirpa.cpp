#include "messaging/core/Chirpa.h"

#include "messaging/core/CPConfigManager.h"
#include "messaging/core/CPLogServer.h"

namespace {

bool isAppKey(const QString &text) { return text.count('#') == 1; }

std::optional<CPError> registerWith(const QString &appKey, const QString &apnsCertName,
                                    const std::function<void(CPSDKConfigModel &)> &configure)
{
    if (!isAppKey(appKey))
        return errors::ConfigInvalidAppKey;
    CPConfigManager &manager = CPConfigManager::shareManager();
    manager.sdkConfig.change(configure);
    manager.appkey = appKey;
    manager.apnsCertName = apnsCertName;
    CPLogServer::startLogger();
    return {};
}

}

Chirpa &Chirpa::sharedInstance()
{
    static Chirpa engine;
    return engine;
}

std::optional<CPError> Chirpa::registerSDKWithAppKey(const QString &appKey, const QString &apnsCertName,
                                                     const QVariantMap &options)
{
    if (!isAppKey(appKey))
        return errors::ConfigInvalidAppKey;
    // The service's own command to change the key holds from the next start on.
    const QString configured = CPConfigManager::shareManager().sdkConfig().appkey;
    return registerWith(configured.isEmpty() ? appKey : configured, apnsCertName, [&](CPSDKConfigModel &config) {
        config.apply(options);
        config.enableIPAccess |= !options.isEmpty();
    });
}

std::optional<CPError> Chirpa::registerPrivateServerWithParams(const QVariantMap &parameters)
{
    if (parameters.isEmpty())
        return {};
    return registerWith(parameters["CHIRPA_APPKEY"].toString(), parameters["CHIRPA_APNSCERTNAME"].toString(),
                        [&](CPSDKConfigModel &config) {
        config.apply(parameters);
        config.enableIPAccess = parameters["CHIRPA_ENABLE_IP_ACCESS"].toBool();
    });
}

QString Chirpa::sdkVersion() const { return CPConfigManager::shareManager().sdkConfig().sdkVersion; }
