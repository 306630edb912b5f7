/*
 * Brings the client up and afterwards keeps its window in step with presence, sign-in and network.
 * The constructor connects the signals; didFinishLaunchingWithOptions then makes the tabs and runs
 * the start steps, of which the later ones use customTab, null until then. When the student
 * leaves, the tabs are replaced whole. Pages reach the home tab through showHome on request, or
 * through offerAtHome when the moment allows.
 */
#include "app/shell/AppDelegate.h"

#include "app/basicdata/BasicData.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "app/shell/CustomViewController.h"
#include "messaging/Chirpa.h"
#include "platform/base/Configuration.h"
#include "platform/base/NetworkState.h"
#include "platform/base/Texts.h"
#include "platform/device/Analytics.h"
#include "platform/device/Notification.h"
#include "platform/device/Presence.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Keyboard.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"

#include <QInputMethod>

namespace {

constexpr int mostPages = 5; // that came by themselves, each upon the last: whoever leaves them so is not there

}

AppDelegate::AppDelegate(Window &window) : window(window)
{
    Presence &presence = Presence::instance();
    connect(&presence, &Presence::seenChanged, this, [](bool isSeen) {
        if (isSeen)
            Chirpa::sharedInstance().applicationWillEnterForeground();
        else
            Chirpa::sharedInstance().applicationDidEnterBackground();
    });
    connect(&presence, &Presence::activeChanged, this, [this](bool isActive) {
        if (isActive)
            applicationDidBecomeActive();
    });
    // The two handlers above are connected before the watching starts, so that no change it tells
    // of is missed.
    presence.watch(window);
    connect(&Notifications::instance(), &Notifications::studentChanged, this, &AppDelegate::studentChanged);
    connect(&Chirpa::sharedInstance().chatManager, &CPChatManager::didLoginFromOtherDevice, this,
            &AppDelegate::didLoginFromOtherDevice);
}

// While the areas still know the application: a screen that has turned the window turns it back.
AppDelegate::~AppDelegate()
{
    if (customTab)
        customTab->leave();
}

void AppDelegate::didFinishLaunchingWithOptions(const QVariantMap &remoteNotification)
{
    customTab = new CustomViewController(&window);
    pushHandler.start();
    setupAnalytics();
    chatEvents.start();
    isPushView = !remoteNotification.isEmpty();
    // The mark is set once the load has succeeded, so a failed load is tried again at the next
    // start; its presence counts, not its value.
    if (!settings().contains(keys::LoadBasicData_3) && basicdata::loadBase())
        settings().set(keys::LoadBasicData_3, "Yes");
    startAction();
    createVersion();
    isNetWorkReachable();
    window.show();
}

void AppDelegate::setupAnalytics()
{
    // Only the build that students get is counted.
    if (configuration::text("bundleIdentifier") == configuration::text("storeBundleIdentifier"))
        analytics::start(configuration::text("analyticsKey"));
}

void AppDelegate::startAction()
{
    basicdata::checkVersion();
    // A first start ends here with the guide as root: the session is not resumed, and the tabs
    // wait until they are asked for.
    if (!settings().boolean(keys::firstStart_1))
        return window.setRoot(destinations::guide());
    session::resume();
    showTabs();
}

void AppDelegate::showTabs() { window.setRoot(customTab); }

void AppDelegate::showNewTabs()
{
    // The new tabs become the root before the old ones go, and deleteLater lets a slot of an old
    // screen that may have led here finish first.
    CustomViewController *old = std::exchange(customTab, new CustomViewController(&window));
    showTabs();
    old->deleteLater();
}

void AppDelegate::showHome(ViewController *screen)
{
    if (screen)
        customTab->openAtHome(screen);
    else
        customTab->select(0);
}

bool AppDelegate::offerAtHome(std::unique_ptr<ViewController> page, bool isWanted)
{
    // Beside the check of the root below, a wanted page is stopped by a held window alone; an
    // unasked one needs the tabs on top, screens clear of the keyboard and a student who is not
    // busy.
    const bool mayOpen =
        isWanted ? !window.isHeld() : window.top() == customTab && !window.keyboard().areScreensCovered() && !isBusy();
    if (window.root() != customTab || !mayOpen)
        return false;
    // Ownership passes on here; after a refusal above, the page still belongs to its unique_ptr
    // and is deleted on return.
    offered = page.release();
    customTab->openAtHome(offered);
    if (!isWanted)
        letBeSeen(customTab->screen(0));
    return true;
}

// Only from the first screens of the tabs, and from the last page that came by itself, may the student be led on at any
// moment, unless he types there or waits for what he has tapped.
bool AppDelegate::isBusy() const
{
    const auto *stack = static_cast<NavigationController *>(customTab->screen(customTab->selected()));
    const ViewController *top = stack->top();
    // With the first screen and four offered pages the stack holds 5, so one more may come; at 6
    // the student counts as busy. So he does when a page he has opened himself is on top, as that
    // is not the offered one.
    const bool looksRound =
        (top == offered && stack->screens().size() <= mostPages) || (top == stack->screens().first() && !top->hasHud());
    const bool isTyping = QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool();
    return isTyping || !looksRound;
}

bool AppDelegate::allowRotation() const { return window.isLandscape(); }

void AppDelegate::setAllowRotation(bool allow) { window.setLandscape(allow); }

void AppDelegate::createVersion(bool isRepetition)
{
    const auto answered = [=, this](const Reply &reply) {
        if (!reply.isSuccess() && !isRepetition)
            api().showProgressHUDWith(reply);
        // An empty map in an accepted reply is an answer too and clears both flags. Without
        // acceptance the stored flags stay, and the retry goes through createVersion(true), which
        // shows no error.
        const QVariantMap allowed = reply.results("prem").toMap();
        if (allowed.isEmpty() && !reply.isAccepted())
            return version.later();
        for (const char *flag : {keys::pay, keys::recharge})
            settings().set(flag, allowed[flag].toInt() != 0);
        emit Notifications::instance().paymentsTold();
    };
    api().myVersionCompleteBlock({this, answered});
}

void AppDelegate::isNetWorkReachable()
{
    const auto look = [this](NetworkState::Kind kind) {
        if (kind == NetworkState::Kind::None)
            offline.show({.message = "请检查你的网络状态"});
        else
            offline.close();
    };
    NetworkState &network = NetworkState::instance();
    connect(&network, &NetworkState::changed, this, look);
    // The signal tells of later changes, so a start without network needs this first look.
    look(network.kind());
}

// Nothing of who has left stays on the window; who has come finds what is seen as theirs.
void AppDelegate::studentChanged()
{
    if (!customTab || window.root() != customTab)
        return;
    if (!session::isSignedIn())
        return showNewTabs();
    // The same tabs stay for a new student. Leaving and appearing again lets them run their usual
    // steps anew, in the order that keeps the calls paired.
    if (customTab->isOnScreen()) {
        customTab->disappear();
        customTab->appear();
        customTab->appeared();
    }
}

void AppDelegate::didLoginFromOtherDevice()
{
    if (!session::isSignedIn() || session::isMessagingOfAnother())
        return;
    session::startAnew(false); // the device that is bound now is the other one
    Alert{.title = text("prompt"), .message = text("loginAtOtherDevice"), .isUnasked = true}.show();
}

bool AppDelegate::isActive() const { return Presence::instance().isActive(); }

void AppDelegate::applicationDidBecomeActive()
{
    Chirpa::sharedInstance().applicationDidBecomeActive();
    emit Notifications::instance().EnterForegroundActivateSpeaker(false);
    setBadgeNumber(0);
}
