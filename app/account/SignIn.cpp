#include "app/account/SignIn.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/ViewController.h"

namespace {

void receiveProfile(const SignIn &signIn, const Reply &reply)
{
    signIn.screen->hideHud();
    if (isConfirmed(reply) && session::keepSignIn(reply.results().toMap())) {
        session::enterMessaging(); // nothing but the messages has to wait for it
        return signIn.done();
    }
    if (!reply.isSuccess())
        return;
    settings().set(keys::bLoginCX, 0);
    settings().set(keys::bLogin, 0);
    hints::showError(isConfirmed(reply) ? text("login.fail") : reply.failureText());
    signIn.refused();
}

}

void SignIn::start(const QString &account, const QString &password) const
{
    screen->showHud("登录中...");
    api().loginWithPhoneOrAccount(account, password, {screen, std::bind_front(receiveProfile, *this)});
}
