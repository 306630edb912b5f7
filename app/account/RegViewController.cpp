#include "app/account/RegViewController.h"

#include "app/account/SignIn.h"
#include "app/common/RegularHelp.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/SendCodeButton.h"
#include "app/net/CodeToken.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Application.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"

#include <QApplication>

using RegularHelp::validatePassword;
using RegularHelp::validateUserPhone;

namespace {

CodeToken verify_token("verify_token");
constexpr char wrongNumber[] = "请输入正确手机号", noNumber[] = "手机号不能为空";

}

void RegViewController::viewDidLoad()
{
    setLeftItem({.picture = "nav_back", .tapped = [this] { dismiss(); }});
    putMobileNum = addAccountField("请输入手机号");
    putMobileNum->setDigitsOnly(true);
    sendButton = addCodeButton([this] { sendCode(); });
    verifyNum = addCodeField();
    verifyNum->setDigitsOnly(true);
    verifyNum->setMaxLength(codeLength);
    codeNum = addPasswordField("输入您的密码");
    confirmCodeNum = addPasswordField("确认您的密码");
    addButton("完成", [this] { regstLogin(); });
    addRow(makeAgreement(), 30);
    // Later: while the focus moves, it cannot be moved back.
    connect(
        qApp, &QApplication::focusChanged, this, [this] { holdAtWrongNumber(); }, Qt::QueuedConnection);
}

QWidget *RegViewController::makeAgreement()
{
    auto *row = new QWidget(this);
    agreeBtn = new Button("我已阅读并同意", {.text = theme::faint, .fill = theme::clear, .size = theme::detail}, row);
    agreeBtn->setCheckable(true);
    connect(agreeBtn, &Button::toggled, this,
            [this](bool agrees) { agreeBtn->setPicture(agrees ? "icon_agree_checked" : "icon_agree"); });
    agreeBtn->setChecked(true);
    agreeBtn->setGeometry(0, 0, agreeBtn->sizeHint().width(), 30);

    auto *link =
        new Button("《Tovani教育用户协定》", {.text = theme::accent, .fill = theme::clear, .size = theme::detail}, row);
    link->setGeometry(agreeBtn->width(), 0, link->sizeHint().width(), 30);
    onTap(link, [this] {
        present(new NavigationController(new CFWebViewController(CFWebViewController::Article::Agreement, "服务协议")));
    });
    return row;
}

void RegViewController::holdAtWrongNumber()
{
    const bool hasMovedOn = verifyNum->hasFocus() || codeNum->hasFocus() || confirmCodeNum->hasFocus();
    if (hasMovedOn && !putMobileNum->text().isEmpty() && !validateUserPhone(putMobileNum->text()))
        refuse(wrongNumber, putMobileNum);
}

void RegViewController::returnFrom(TextField &field)
{
    if (&field == putMobileNum && !validateUserPhone(field.text()))
        refuse(wrongNumber);
    else
        FormViewController::returnFrom(field);
}

void RegViewController::sendCode()
{
    const QString mobile = putMobileNum->text();
    if (!validateUserPhone(mobile))
        return hints::showError(mobile.isEmpty() ? noNumber : wrongNumber);
    sendButton->setEnabled(false); // a second code would void the first
    const auto answered = [this](const Reply &reply) {
        sendButton->setEnabled(true);
        if (!isConfirmed(reply))
            return api().showProgressHUDWith(reply);
        sendButton->countTime("%1秒");
        verifyNum->setFocus();
    };
    api().registerWithMobile(mobile, verify_token.keptFor({this, answered}));
}

bool RegViewController::areInputsValid() const
{
    if (!validateUserPhone(putMobileNum->text()))
        return refuse(putMobileNum->text().isEmpty() ? noNumber : "手机号格式不正确");
    if (verify_token.isAwaited())
        return refuse(text("wait"));
    if (!verify_token.exists() || verifyNum->text().size() != codeLength)
        return refuse(verifyNum->text().isEmpty() ? "请输入验证码" : "验证码输入错误");
    if (verify_token.value().isEmpty())
        return refuse(text("code.lost"));
    for (TextField *field : {codeNum, confirmCodeNum})
        if (!field->text().isEmpty() && !validatePassword(field->text()))
            return refuse(RegularHelp::faultOfPassword(field->text()), field);
    if (codeNum->text().isEmpty() || confirmCodeNum->text().isEmpty())
        return refuse("密码不能为空");
    if (codeNum->text() != confirmCodeNum->text())
        return refuse("两次输入的密码不一致");
    return agreeBtn->isChecked() || refuse("请先同意用户协议");
}

void RegViewController::regstLogin()
{
    if (registeredNumber == putMobileNum->text())
        signIn();
    else if (areInputsValid())
        api().registerWithMobile(putMobileNum->text(), verifyNum->text(), codeNum->text(), confirmCodeNum->text(),
                                 verify_token.value(),
                                 waiting("注册中...", this, [this](const Reply &reply) { registered(reply); }));
}

void RegViewController::registered(const Reply &reply)
{
    if (!isConfirmed(reply)) {
        refuse(reply.failureText(), confirmCodeNum);
        return;
    }
    verify_token.forget();
    registeredNumber = putMobileNum->text();
    settings().set(keys::account, *registeredNumber); // the invitation and the login screen name it
    emit accountOpened(*registeredNumber);
    confirmCodeNum->clearFocus();
    signIn();
}

void RegViewController::signIn()
{
    const auto enter = [] {
        Application::instance().showNewTabs();
        showHint("注册成功"); // low on the window, where it leaves the question for the school readable
    };
    SignIn{.screen = this, .done = enter}.start(putMobileNum->text(), codeNum->text());
}
