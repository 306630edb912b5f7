#include "app/shell/AppDelegate.h"

#include "app/common/Notifications.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/shell/CustomViewController.h"
#include "app/shell/Destinations.h"
#include "app/shell/Session.h"
#include "platform/base/DeviceFacts.h"
#include "platform/base/NetworkState.h"
#include "platform/base/Texts.h"
#include "platform/ui/Alert.h"
#include "platform/ui/Window.h"

namespace {

AppDelegate *current = nullptr;

UserDefaults &settings() { return VUDFileHelper::userDefaults(); }

}

AppDelegate::AppDelegate(Window &window) : window(window) { current = this; }

AppDelegate &AppDelegate::instance()
{
    Q_ASSERT(current);
    return *current;
}

void AppDelegate::didFinishLaunchingWithOptions(const QVariantMap &remoteNotification)
{
    customTab = new CustomViewController(&window);
    isPushView = !remoteNotification.isEmpty();
    startAction();
    createVersion();
    isNetWorkReachable();
    window.show();
    connect(&ChatManager::sharedInstance(), &ChatManager::didLoginFromOtherDevice, this,
            &AppDelegate::didLoginFromOtherDevice);
}

void AppDelegate::startAction()
{
    if (!settings().boolean(keys::firstStart_1))
        return window.setRoot(destinations::guide());
    loginValidation();
    showTabs();
}

void AppDelegate::showTabs() { window.setRoot(customTab); }

void AppDelegate::showNewTabs()
{
    CustomViewController *old = std::exchange(customTab, new CustomViewController(&window));
    showTabs();
    old->deleteLater();
}

void AppDelegate::setAllowRotation(bool allow) { window.setLandscape(allow); }

void AppDelegate::loginValidation()
{
    if (!session::isSignedIn())
        return;
    const auto answered = [](const Reply &reply) {
        if (!reply.isSuccess())
            return;
        if (reply.isAccepted() && session::keepProfile(reply.results().toMap()))
            session::enterMessaging();
        else
            session::forget();
    };
    api().reLoginWithToken(settings().text(keys::token), device::modelName(), {this, answered});
}

void AppDelegate::createVersion()
{
    api().myVersionCompleteBlock({this, [](const Reply &reply) {
        if (!reply.isSuccess())
            return api().showProgressHUDWith(reply);
        const QVariantMap allowed = reply.results("prem").toMap();
        for (const char *flag : {keys::pay, keys::recharge})
            settings().set(flag, allowed[flag].toInt() != 0);
    }});
}

void AppDelegate::isNetWorkReachable()
{
    const auto look = [](NetworkState::Kind kind) {
        if (kind == NetworkState::Kind::None)
            Alert{.message = "请检查你的网络状态", .buttons = {"确定"}}.show();
    };
    NetworkState &network = NetworkState::instance();
    connect(&network, &NetworkState::changed, this, look);
    look(network.kind());
}

void AppDelegate::didLoginFromOtherDevice()
{
    ChatManager &chat = ChatManager::sharedInstance();
    chat.asyncLogoffWithUnbindDeviceToken(false, {this, [this](const std::optional<CPError> &) {
        session::forget();
        Alert{.title = text("prompt"), .message = text("loginAtOtherDevice"), .chosen = [this](int, const QStringList &) {
            emit Notifications::instance().loginStateChange(false);
            showNewTabs();
        }}.show();
    }});
}
