#include "app/account/SignIn.h"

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
    if (!reply.isSuccess())
        return;
    if (session::keepSignIn(isConfirmed(reply) ? reply.results().toMap() : QVariantMap()))
        return signIn.done();
    hints::showError(isConfirmed(reply) ? text("login.fail") : reply.failureText());
    signIn.refused();
}

}

void SignIn::start(const QString &account, const QString &password) const
{
    screen->showHud("登录中...");
    api().loginWithPhoneOrAccount(account, password, {screen, std::bind_front(receiveProfile, *this)});
}
