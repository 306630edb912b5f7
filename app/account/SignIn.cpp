#include "app/account/SignIn.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/ViewController.h"

namespace {

void logoutAction(ViewController *screen)
{
    screen->showHud(text("setting.logoutOngoing"));
    session::leaveMessaging(true, {screen, [screen](const std::optional<CPError> &error) {
                                       screen->hideHud();
                                       if (error)
                                           hints::showText(error->description);
                                   }});
}

void enterMessaging(const SignIn &signIn)
{
    session::enterMessaging({signIn.screen, [signIn](const std::optional<CPError> &error) {
                                 signIn.screen->hideHud();
                                 if (!error)
                                     signIn.done();
                                 else if (session::messagingFailure(*error) == text("login.fail"))
                                     logoutAction(signIn.screen); // nobody knows how far the engine got
                             }});
}

void receiveProfile(const SignIn &signIn, const Reply &reply)
{
    if (isConfirmed(reply) && session::keepSignIn(reply.results().toMap())) {
        signIn.accepted();
        return enterMessaging(signIn);
    }
    signIn.screen->hideHud();
    if (!reply.isSuccess())
        return;
    VUDFileHelper::userDefaults().set(keys::bLoginCX, 0);
    VUDFileHelper::userDefaults().set(keys::bLogin, 0);
    hints::showError(isConfirmed(reply) ? text("login.fail") : reply.failureText());
    signIn.refused();
}

}

void SignIn::start(const QString &account, const QString &password) const
{
    screen->showHud("登录中...");
    api().loginWithPhoneOrAccount(account, password, {screen, std::bind_front(receiveProfile, *this)});
}
