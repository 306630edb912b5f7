#include "app/account/settings/WithEmail2VC.h"

#include "app/common/RegularHelp.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Steps.h"

void WithEmail2VC::viewDidLoad()
{
    getEmailTextField = addAccountField("请输入邮箱");
    addCodeButton([this] { getVerifyMethod(); });
    getVerifyTextField = addCodeField();
    addButton("完成", [this] { finishedChangeEmailMethod(); });
}

bool WithEmail2VC::checkAddress()
{
    const bool isValid = RegularHelp::validateUserEmail(getEmailTextField->text());
    if (!isValid)
        Alert{.title = "注意", .message = "邮箱格式不正确"}.show(this);
    return isValid;
}

void WithEmail2VC::getVerifyMethod()
{
    const auto answered = [this](const Reply &reply) {
        if (!saysSuccess(reply))
            return tellRefusal(reply, "发送失败");
        hints::showSuccess("发送成功");
        getVerifyTextField->setFocus();
    };
    if (checkAddress())
        api().t_teacherSendChangeEmailVerifyEmailCodeWithEmail(getEmailTextField->text(),
                                                               waiting("发送中...", this, answered));
}

void WithEmail2VC::finishedChangeEmailMethod()
{
    const auto answered = [this](const Reply &reply) {
        if (!saysSuccess(reply))
            return tellRefusal(reply, "邮箱绑定失败");
        hints::showSuccess("邮箱绑定成功");
        goBackTo(1, *this);
    };
    if (checkAddress())
        api().t_teacherVerifyEmailCodeWithEmail(getEmailTextField->text(), getVerifyTextField->text(),
                                                waiting("绑定中...", this, answered));
}
