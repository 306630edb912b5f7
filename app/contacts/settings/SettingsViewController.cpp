/*
 * Shows the engine's switches, the ways to the further settings screens, and one button that logs
 * in or out. showRows builds all of it from the engine's present state, and it is the one place
 * that does so. Switches, login, logout and the login signal all come back to it, so no state is
 * kept here besides the list. The list must therefore exist before the first showRows.
 */
#include "app/contacts/settings/SettingsViewController.h"

#include "app/common/views/MenuList.h"
#include "app/contacts/people/Engine.h"
#include "app/contacts/settings/BlackListViewController.h"
#include "app/contacts/settings/DebugViewController.h"
#include "app/contacts/settings/EditNicknameViewController.h"
#include "app/contacts/settings/PushNotificationViewController.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/NavigationController.h"

void SettingsViewController::viewDidLoad()
{
    setTitle(text("title.setting"));
    list = new MenuList(this);
    showRows();
    connect(&Notifications::instance(), &Notifications::loginStateChange, this, [this] { showRows(); });
}

void SettingsViewController::showRows()
{
    ChatOptions &options = engine().chatManager.options;
    // The engine does not take every change, so the switches show what it holds afterwards.
    const auto option = [&](const char *title, bool isOn, void (ChatOptions::*set)(bool)) {
        // The setter comes as a member pointer, so one lambda serves every switch. The options are
        // held by reference, as they belong to the engine's chat manager and not to this call.
        return MenuList::switchRow(text(title), isOn, [this, &options, set](bool on) {
            (options.*set)(on);
            showRows();
        });
    };
    // The screen is made by the tap, not with the row: showRows runs often, and each run would
    // otherwise create screens that nobody opens.
    const auto way = [this](const char *title, auto screen) {
        return MenuList::Row{{}, text(title), [=, this] { navigation()->push(screen()); }};
    };
    list->setGroups({{{option("setting.autoLogin", options.isAutoLoginEnabled(), &ChatOptions::setIsAutoLoginEnabled),
                       way("title.apnsSetting", [] { return new PushNotificationViewController; }),
                       way("title.buddyBlock", [] { return new BlackListViewController; }),
                       way("title.debug", [] { return new DebugViewController; }),
                       option("setting.useIp", options.isUseIp(), &ChatOptions::setIsUseIp),
                       option("setting.deleteConWhenLeave", options.isAutoDeleteConversationWhenLeaveGroup(),
                              &ChatOptions::setIsAutoDeleteConversationWhenLeaveGroup),
                       way("setting.iospushname", [] { return new EditNicknameViewController; })}}});
    // The condition is the login state alone; the username is only fetched for the button's title.
    // As the button is set on each run, its title and its action change together.
    if (const QString username = ownUsername(); engine().chatManager.isLoggedIn())
        list->setButton(text("setting.loginUser").arg(username), {.fill = theme::danger}, [this] { logoutAction(); });
    else
        list->setButton(text("setting.loginAgain"), filledButton, [this] { loginAction(); });
}

// The student is still signed in at the service, so no login screen would offer it.
void SettingsViewController::loginAction()
{
    // The rows are built again after a failure too, and the button then follows whatever login
    // state the engine reports.
    const auto tried = [this](const CPOutcome &) { showRows(); }; // the message tab tells of a failure
    session::enterMessaging({this, withHud(text("wait"), tried)});
}

void SettingsViewController::logoutAction()
{
    // After a failed logout the rows stay as they are and only the error is shown; a success
    // brings the login button.
    const auto left = [this](const CPOutcome &error) {
        if (error)
            showHint(error->description);
        else
            showRows();
    };
    session::leaveMessaging(true, {this, withHud(text("setting.logoutOngoing"), left)});
}
