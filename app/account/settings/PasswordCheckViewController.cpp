#include "app/account/settings/PasswordCheckViewController.h"

#include "app/account/settings/ExchangeMobile2VC.h"
#include "app/account/settings/SettingPwd2ViewController.h"
#include "app/account/settings/WithEmail2VC.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int wrongPassword = 4750;

// Its way back passes over the check.
template <typename Screen>
ViewController *secondStep()
{
    auto *screen = new Screen;
    screen->setLeftItem({.picture = "nav_back", .tapped = [screen] { goBackTo(1, *screen); }});
    return screen;
}

}

ExchangeMobileVC::ExchangeMobileVC() : PasswordCheckViewController({"更换账号", secondStep<ExchangeMobile2VC>}) {}

SettingPwdVC::SettingPwdVC()
    : PasswordCheckViewController(
        {.title = "修改密码", .next = secondStep<SettingPwd2ViewController>, .clearsWrongPassword = false})
{
}

WithEmailVC::WithEmailVC()
    : PasswordCheckViewController(
        {.title = "绑定邮箱", .next = secondStep<WithEmail2VC>, .takesEveryRefusalAsWrong = true})
{
}

void PasswordCheckViewController::viewDidLoad()
{
    addNote("为了账号安全，请先验证登录密码");
    passwordField = addPasswordField("请输入当前登录密码");
    addButton("下一步", [this] {
        api().t_teacherCheckPassWordWithPwd(
            passwordField->text(), waiting(text("wait"), this, [this](const Reply &reply) { checked(reply); }));
    });
}

void PasswordCheckViewController::checked(const Reply &reply)
{
    if (saysSuccess(reply))
        return goOn(*this, rules.next());
    if (offersLogin(reply))
        return;
    if (!reply.isSuccess() || (reply.err_no() != wrongPassword && !rules.takesEveryRefusalAsWrong))
        return api().showProgressHUDWith(reply);
    if (rules.clearsWrongPassword)
        passwordField->clear();
    Alert{.title = "注意",
          .message = "您输入的密码有误",
          .chosen = [this](int, const QStringList &) { passwordField->selectAll(); }}
        .show(this);
}
