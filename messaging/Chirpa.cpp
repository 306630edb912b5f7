/*
 * Ties the engine's managers to the life of the application. Registration writes the configuration
 * first; the launch then loads the stored options and starts the automatic login from the last
 * account, if there is one. Later calls pass on changes of the application's state, and routines
 * run at the end of the Qt application stop what is still active.
 */
#include "messaging/Chirpa.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/TextUtils.h"
#include "messaging/chat/OlderStore.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/remote/LogUpload.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Background.h"

#include <QCoreApplication>

namespace {

// Both ways of registering end here. The key is checked before anything is changed, so a refused
// registration leaves the configuration as it was. The logger starts after the change because it
// reads its console setting from there.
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
    olderstore::importConfigInfo();
    return {};
}

}

Chirpa::Chirpa() : chatManager(deviceManager, XMPPManager::sharedInstance())
{
    // These routines run last to first, and the pool's waits for work that only this one ends.
    workerPool();
    // Qt takes a plain function here, so the lambda cannot capture this and goes through
    // sharedInstance(). That is possible because it runs long after the constructor has returned.
    qAddPostRoutine([] {
        sharedInstance().reconnection.cancel();
        sharedInstance().callManager.stop();
        sharedInstance().chatManager.stop();
    });
}

Chirpa &Chirpa::sharedInstance()
{
    static Chirpa engine;
    return engine;
}

std::optional<CPError> Chirpa::registerSDKWithAppKey(const QString &appKey, const QString &apnsCertName,
                                                     const QVariantMap &options)
{
    // The key passed in must be valid even when a configured one takes its place below;
    // registerWith() then checks the one that is used.
    if (!cp_isAppkey(appKey))
        return errors::ConfigInvalidAppKey;
    // The service's own command to change the key holds from the next start on.
    const QString configured = CPConfigManager::shareManager().sdkConfig().appkey;
    return registerWith(configured.isEmpty() ? appKey : configured, apnsCertName, [&](CPSDKConfigModel &config) {
        config.applyOptions(options);
        // This can turn discovery on but not off: without options, the value stays as it was after
        // applyOptions().
        config.enableIPAccess |= !options.isEmpty();
        config.applyKeptIPAccess();
    });
}

std::optional<CPError> Chirpa::registerPrivateServerWithParams(const QVariantMap &parameters)
{
    // No parameters count as success, and nothing is registered.
    if (parameters.isEmpty())
        return {};
    return registerWith(parameters["CHIRPA_APPKEY"].toString(), parameters["CHIRPA_APNSCERTNAME"].toString(),
                        [&](CPSDKConfigModel &config) { config.applyParameters(parameters); });
}

QString Chirpa::sdkVersion() const { return CPConfigManager::shareManager().sdkConfig().sdkVersion; }

std::optional<CPError> Chirpa::fetchTokenFromServer()
{
    // The request is made for the signed-in account, so without a login it is refused before the
    // server is asked.
    if (!chatManager.isLoggedIn())
        return errors::NotLogin;
    return CPConfigManager::shareManager().fetchTokenFromServer();
}

void Chirpa::enableUncaughtExceptionHandler() { CPLogServer::enableUncaughtExceptionHandler(); }

void Chirpa::didFinishLaunchingWithOptions()
{
    chatManager.isLockedScreen = false;
    if (!chatManager.hasNetwork())
        emitLater(&chatManager, &ChatCore::didConnectionStateChanged, false);
    // The options must be loaded before the next line asks for one of them.
    chatManager.options.loadSDKOptionsFromDatabase();
    if (!chatManager.options.isAutoLoginEnabled())
        return;
    // The login information held so far is cleared before the stored one is tried.
    CPConfigManager::shareManager().loginInfo = CPLoginInfo();
    const CPLoginInfo last = chatManager.loadLastLoginInfo();
    if (!last.username.isEmpty() && !last.password.isEmpty())
        return chatManager.beginAutoLogin(last);
    // Without a stored name and password, automatic login is switched off in the database too, so
    // that the next start does not try it again. The failure is told as the result of a login.
    chatManager.options.saveAutoLoginEnabledToDB(false);
    emitLater(&chatManager, &ChatCore::willAutoLoginWithInfo, CPLoginResult{.error = errors::InvalidUsername});
}

void Chirpa::applicationWillEnterForeground()
{
    chatManager.isLockedScreen = callManager.isInBackground = false;
    // The reconnection waits a second on the alarm, which is cancelled when the application ends
    // because its action uses this object.
    if (chatManager.isLoggedIn())
        reconnection.set(std::chrono::seconds(1), [this] { chatManager.link.tryReconnect(); });
}

void Chirpa::applicationWillTerminate()
{
    callManager.clearCallManager();
    chatManager.clearMemoryInfo();
}

void Chirpa::asyncUploadLogToServerWithCompletion(const QObject *asker, CPChatManager::Completion done)
{
    inBackground(uploadLogToServer, asker, done);
}
