#include "app/account/ForgetCodeViewController.h"

#include "app/account/SendCodeButton.h"
#include "app/common/RegularHelp.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/ui/Hints.h"
#include "platform/ui/Layout.h"
#include "platform/ui/TextField.h"

namespace {

constexpr char verify_token12[] = "verify_token12"; // belongs to the code last sent to a phone, also after a restart
constexpr int codeLength = 6;

UserDefaults &settings() { return VUDFileHelper::userDefaults(); }

}

/// For e-mail addresses the service says it in words, whatever the number.
bool ForgetCodeViewController::hasWorked(Road road, const Reply &reply)
{
    return road == Road::Email ? reply.err_msg() == "success" : reply.isAccepted();
}

void ForgetCodeViewController::viewDidLoad()
{
    setTitle("找回密码");
    setLeftItem({.picture = "nav_back", .tapped = [this] { dismiss(); }});
    setBackground(theme::background);
    setupForDismissKeyboard();

    const auto addField = [this](const QString &placeholder, const QRectF &frame) {
        auto *field = new TextField(placeholder, this);
        place(field, frame);
        return field;
    };
    putMobileNum = addField("请输入手机号/邮箱", {10, 10, 200, 44});
    obtainBtn = new SendCodeButton(this);
    connect(obtainBtn, &Button::clicked, this, &ForgetCodeViewController::sendCode);
    place(obtainBtn, {220, 10, 90, 44});
    verifyNum = addField("请输入验证码", {10, 64, 300, 44});
    codeField1 = addField("输入您的新密码", {10, 118, 300, 44});
    codeField2 = addField("确认您的新密码", {10, 172, 300, 44});
    verifyNum->setMaxLength(codeLength);
    codeField1->setSecure(true);
    codeField2->setSecure(true);

    auto *done = new Button("确定", {.size = 19}, this);
    connect(done, &Button::clicked, this, &ForgetCodeViewController::forgetPassWord);
    place(done, {10, 226, 300, 44});

    connect(putMobileNum, &TextField::returnPressed, this, [this] {
        if (road() != Road::None)
            verifyNum->setFocus();
    });
    connect(verifyNum, &TextField::returnPressed, this, [this] { codeField1->setFocus(); });
    connect(codeField1, &TextField::returnPressed, this, [this] { codeField2->setFocus(); });
    connect(codeField2, &TextField::returnPressed, this, &ForgetCodeViewController::forgetPassWord);
}

void ForgetCodeViewController::viewDidAppear() { putMobileNum->setFocus(); }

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
    const Completion done{this, [this, way](const Reply &reply) { codeSent(way, reply); }};
    if (way == Road::Email) {
        showHud("发送中...");
        api().t_teacherForgetPassWordSendVerifyEmailCodeWithEmail(account, done);
    } else if (way == Road::Phone) {
        obtainBtn->setEnabled(false); // a second code would void the first
        api().verifyforgetWithMobile(account, done);
    }
}

void ForgetCodeViewController::codeSent(Road road, const Reply &reply)
{
    hideHud();
    obtainBtn->setEnabled(true);
    if (!reply.isSuccess())
        return;
    if (!hasWorked(road, reply))
        return api().showProgressHUDWith(reply);
    if (road == Road::Phone)
        settings().set(verify_token12, reply.results("verify_token"));
    hints::showSuccess("发送成功");
    obtainBtn->countTime();
    verifyNum->setFocus();
}

bool ForgetCodeViewController::areInputsValid(Road road) const
{
    const bool byEmail = road == Road::Email;
    const auto refuse = [](const QString &reason, TextField *field = nullptr) {
        if (field)
            field->setFocus();
        hints::showError(reason);
        return false;
    };
    if (byEmail && verifyNum->text().isEmpty())
        return refuse("请输入验证码");
    if (verifyNum->text().size() != codeLength || (!byEmail && settings().text(verify_token12).isEmpty()))
        return refuse("验证码错误");
    for (TextField *field : {codeField1, codeField2}) {
        if (field->text().isEmpty())
            return refuse("密码不能为空", field);
        if (!RegularHelp::validatePassword(field->text()))
            return refuse("请输入6~20位密码", byEmail ? codeField2 : field);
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
    hints::hide();
    showHud("密码找回中...");
    const QString account = putMobileNum->text(), code = verifyNum->text();
    const QString password = codeField1->text(), again = codeField2->text();
    const Completion done{this, [this, way](const Reply &reply) { passwordSet(way, reply); }};
    if (way == Road::Email)
        api().forgetPassEmailWithmobile(account, password, again, code, done);
    else
        api().forgetPassWithToken(settings().text(verify_token12), account, password, again, code, done);
}

void ForgetCodeViewController::passwordSet(Road road, const Reply &reply)
{
    hideHud();
    if (!reply.isSuccess())
        return;
    if (!hasWorked(road, reply)) {
        codeField2->setFocus();
        return api().showProgressHUDWith(reply);
    }
    if (road == Road::Phone)
        settings().remove(verify_token12);
    hints::showSuccess("密码找回成功");
    dismiss();
}
