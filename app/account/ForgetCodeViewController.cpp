#include "app/account/ForgetCodeViewController.h"

#include "app/common/RegularHelp.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/SendCodeButton.h"
#include "app/net/CodeToken.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"

namespace {

CodeToken verify_token12("verify_token12"); // of codes to a phone; those to an e-mail address have none

}

// For e-mail addresses the service says it in words, whatever the number.
bool ForgetCodeViewController::hasWorked(Road road, const Reply &reply)
{
    return road == Road::Email ? saysSuccess(reply) : isConfirmed(reply);
}

void ForgetCodeViewController::viewDidLoad()
{
    setLeftItem({.picture = "nav_back", .tapped = [this] { dismiss(); }});
    putMobileNum = addAccountField("请输入手机号/邮箱");
    obtainBtn = addCodeButton([this] { sendCode(); });
    verifyNum = addCodeField();
    verifyNum->setMaxLength(codeLength);
    codeField1 = addPasswordField("输入您的新密码");
    codeField2 = addPasswordField("确认您的新密码");
    addButton(text("ok"), [this] { forgetPassWord(); });
}

void ForgetCodeViewController::returnFrom(TextField &field)
{
    if (&field != putMobileNum || road() != Road::None)
        FormViewController::returnFrom(field);
}

ForgetCodeViewController::Road ForgetCodeViewController::road() const
{
    const QString account = putMobileNum->text();
    if (RegularHelp::validateUserEmail(account))
        return Road::Email;
    if (RegularHelp::validateUserPhone(account))
        return Road::Phone;
    hints::showError(account.isEmpty() ? "账号不能为空" : "请输入正确账号");
    return Road::None;
}

void ForgetCodeViewController::sendCode()
{
    hints::hide();
    const QString account = putMobileNum->text();
    const Road way = road();
    const auto answered = [this, way](const Reply &reply) { codeSent(way, reply); };
    if (way == Road::Email) {
        api().t_teacherForgetPassWordSendVerifyEmailCodeWithEmail(account, waiting("发送中...", this, answered));
    } else if (way == Road::Phone) {
        obtainBtn->setEnabled(false); // a second code would void the first
        api().verifyforgetWithMobile(account, verify_token12.keptFor({this, answered}));
    }
}

void ForgetCodeViewController::codeSent(Road road, const Reply &reply)
{
    obtainBtn->setEnabled(true);
    if (!hasWorked(road, reply))
        return api().showProgressHUDWith(reply);
    hints::showSuccess("发送成功");
    obtainBtn->countTime();
    verifyNum->setFocus();
}

bool ForgetCodeViewController::areInputsValid(Road road) const
{
    const bool byEmail = road == Road::Email;
    if (byEmail && verifyNum->text().isEmpty())
        return refuse("请输入验证码");
    if (!byEmail && verify_token12.isAwaited())
        return refuse(text("wait"));
    if (verifyNum->text().size() != codeLength || (!byEmail && !verify_token12.exists()))
        return refuse("验证码错误");
    if (!byEmail && verify_token12.value().isEmpty())
        return refuse(text("code.lost"));
    for (TextField *field : {codeField1, codeField2}) {
        if (field->text().isEmpty())
            return refuse("密码不能为空", field);
        if (!RegularHelp::validatePassword(field->text()))
            return refuse(RegularHelp::faultOfPassword(field->text()), byEmail ? codeField2 : field);
    }
    if (codeField1->text() != codeField2->text())
        return refuse(byEmail ? "两次输入的密码不一致" : "两次密码不一致");
    return true;
}

void ForgetCodeViewController::forgetPassWord()
{
    const Road way = road();
    if (way == Road::None || !areInputsValid(way))
        return;
    const QString account = putMobileNum->text(), code = verifyNum->text();
    const QString password = codeField1->text(), again = codeField2->text();
    const Completion done =
        waiting("密码找回中...", this, [this, way](const Reply &reply) { passwordSet(way, reply); });
    if (way == Road::Email)
        api().forgetPassEmailWithmobile(account, password, again, code, done);
    else
        api().forgetPassWithToken(verify_token12.value(), account, password, again, code, done);
}

void ForgetCodeViewController::passwordSet(Road road, const Reply &reply)
{
    if (!reply.isSuccess())
        return;
    if (!hasWorked(road, reply)) {
        codeField2->setFocus();
        return api().showProgressHUDWith(reply);
    }
    if (road == Road::Phone)
        verify_token12.forget();
    settings().set(keys::account, putMobileNum->text()); // the login screen offers it, also after a restart
    emit accountRecovered(putMobileNum->text());
    hints::showSuccess("密码找回成功");
    dismiss();
}
