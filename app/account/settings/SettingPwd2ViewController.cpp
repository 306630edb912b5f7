#include "app/account/settings/SettingPwd2ViewController.h"

#include "app/common/RegularHelp.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"

void SettingPwd2ViewController::viewDidLoad()
{
    sendPWTextField = addPasswordField("请输入新密码（6~20位字母或数字）");
    againSendPWTextField = addPasswordField("请再次输入新密码");
    for (TextField *field : {sendPWTextField, againSendPWTextField})
        field->accepts = [](int, int, const QString &typed) {
            return typed.isEmpty() || (typed[0].unicode() < 128 && typed[0].isLetterOrNumber());
        };
    addButton("完成", [this] { pressJumpNextMethod(); });
}

void SettingPwd2ViewController::pressJumpNextMethod()
{
    constexpr char differ[] = "两次密码不一致";
    const QString password = sendPWTextField->text(), again = againSendPWTextField->text();
    for (const QString &each : {password, again})
        if (!RegularHelp::validatePassword(each))
            return hints::showError(RegularHelp::faultOfPassword(each));
    if (password.size() != again.size())
        return Alert{.title = text("prompt"), .message = differ}.show(this);
    if (password != again)
        return hints::showError(differ);
    api().editPasswordWithPass(password, again, waitingForYes("密码修改中...", this, [](const Reply &) {
                                   session::startAnew();
                                   hints::showSuccess("密码修改成功，请重新登录");
                               }));
}
