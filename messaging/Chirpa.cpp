#include "messaging/Chirpa.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/TextUtils.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"

namespace {

std::optional<CPError> registerWith(const QString &appKey, const QString &apnsCertName,
                                    const std::function<void(CPSDKConfigModel &)> &configure)
{
    if (!cp_isAppkey(appKey))
        return errors::ConfigInvalidAppKey;
    CPConfigManager &manager = CPConfigManager::shareManager();
    manager.sdkConfig.change(configure);
    manager.appkey = appKey;
    manager.apnsCertName = apnsCertName;
    CPLogServer::startLogger(DirectoryUtils::logDir(), manager.sdkConfig().enableConsoleLogger);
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
    if (!cp_isAppkey(appKey))
        return errors::ConfigInvalidAppKey;
    // The service's own command to change the key holds from the next start on.
    const QString configured = CPConfigManager::shareManager().sdkConfig().appkey;
    return registerWith(configured.isEmpty() ? appKey : configured, apnsCertName, [&](CPSDKConfigModel &config) {
        config.applyOptions(options);
        config.enableIPAccess |= !options.isEmpty();
    });
}

std::optional<CPError> Chirpa::registerPrivateServerWithParams(const QVariantMap &parameters)
{
    if (parameters.isEmpty())
        return {};
    return registerWith(parameters["CHIRPA_APPKEY"].toString(), parameters["CHIRPA_APNSCERTNAME"].toString(),
                        [&](CPSDKConfigModel &config) { config.applyParameters(parameters); });
}

QString Chirpa::sdkVersion() const { return CPConfigManager::shareManager().sdkConfig().sdkVersion; }

std::optional<CPError> Chirpa::fetchTokenFromServer()
{
    if (!chatManager.isLoggedIn())
        return errors::NotLogin;
    return CPConfigManager::shareManager().fetchTokenFromServer();
}
