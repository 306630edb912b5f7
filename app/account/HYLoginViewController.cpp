#include "app/account/HYLoginViewController.h"

#include "app/account/ForgetCodeViewController.h"
#include "app/common/RegularHelp.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Application.h"
#include "app/session/Destinations.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/Button.h"
#include "platform/ui/Hints.h"
#include "platform/ui/Layout.h"
#include "platform/ui/NavigationController.h"
#include "platform/ui/PictureView.h"
#include "platform/ui/TextField.h"

#include <QApplication>

namespace {

UserDefaults &settings() { return VUDFileHelper::userDefaults(); }

/// Keeps what a sign-in tells about the student; the answer is false when it lacks what the client needs to go on.
bool keepSignIn(const QString &account, const QVariantMap &results)
{
    for (const char *needed : {keys::token, keys::username, keys::pwd})
        if (results[needed].toString().isEmpty())
            return false;
    // The service says only that there is a pay password, never that there is none.
    if (settings().text(keys::uid) != results["uid"].toString())
        settings().remove(keys::pay_pass);
    if (!session::keepProfile(results))
        return false;
    settings().set(keys::account, account);
    settings().set(keys::picChange, 1);
    settings().set(keys::bLogin, 1);
    for (const char *key : {keys::uid, keys::username, keys::nick, keys::pwd})
        settings().set(key, results[key]);
    return true;
}

}

void HYLoginViewController::viewDidLoad()
{
    setTitle("登录");
    setLeftItem({.picture = "nav_back", .tapped = [this] { navigtionBarLeftDidTap(); }});
    setBackground({242, 242, 242});
    setupForDismissKeyboard();
    place(new PictureView("tv_logo", this), {70, 13, 180, 98});

    usernameTextField = new TextField("手机号/邮箱", this);
    usernameTextField->setText(settings().text(keys::account));
    passwordTextField = new TextField("密码", this);
    passwordTextField->setSecure(true);
    connect(usernameTextField, &TextField::textEdited, passwordTextField, &TextField::clear);
    connect(usernameTextField, &TextField::returnPressed, this, [this] { passwordTextField->setFocus(); });
    connect(passwordTextField, &TextField::returnPressed, this, &HYLoginViewController::returnFromPassword);

    int y = 132;
    for (TextField *field : {usernameTextField, passwordTextField}) {
        field->setAlignment(Qt::AlignCenter);
        place(field, {10, double(y), 300, 44});
        y += 43;
    }
    // Their borders overlap, and the one that is lit must be whole.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *field) {
        if (field == usernameTextField || field == passwordTextField)
            field->raise();
    });

    const auto addButton = [this](const QString &title, const ButtonLook &look, const QRectF &frame, auto action) {
        auto *button = new Button(title, look, this);
        connect(button, &Button::clicked, this, action);
        place(button, frame);
    };
    addButton("登录", filledButton, {10, 229, 300, 44}, [this] { loginAction(); });
    addButton("注册", outlinedButton, {10, 283, 300, 44}, [this] { present(destinations::registration()); });
    addButton("忘记密码?", {.text = theme::faint, .fill = theme::clear, .size = theme::detail}, {110, 327, 100, 30},
              [this] { present(new NavigationController(new ForgetCodeViewController)); });
}

void HYLoginViewController::viewDidAppear() { askForInput(); }

/// Nobody can correct a password that cannot be read, so typing replaces it.
void HYLoginViewController::askForInput()
{
    (usernameTextField->text().isEmpty() ? usernameTextField : passwordTextField)->setFocus();
    passwordTextField->selectAll();
}

void HYLoginViewController::navigtionBarLeftDidTap()
{
    if (backView)
        dismiss();
    else
        Application::instance().showNewTabs();
}

void HYLoginViewController::returnFromPassword()
{
    if (RegularHelp::validatePassword(passwordTextField->text()))
        loginAction();
    else
        hints::showError("密码格式不正确");
}

void HYLoginViewController::loginAction()
{
    const QString account = usernameTextField->text();
    const QString password = passwordTextField->text();
    if (account.isEmpty() || password.isEmpty())
        return hints::showError("请输入账号和密码");
    setFocus();
    if (RegularHelp::isChinese(account))
        return hints::showError("请输入账号和密码");
    if (!RegularHelp::validatePassword(password))
        return hints::showError("密码格式不正确");
    loginWithUsername(account, password);
}

void HYLoginViewController::loginWithUsername(const QString &username, const QString &password)
{
    hints::hide();
    showHud("登录中...");
    api().loginWithPhoneOrAccount(username, password,
                                  {this, [this, username](const Reply &reply) { receiveProfile(username, reply); }});
}

void HYLoginViewController::receiveProfile(const QString &account, const Reply &reply)
{
    if (!reply.isSuccess())
        return hideHud();
    // Unlike elsewhere, an answer without a number is a refusal.
    const bool isAccepted = reply["err_no"].toString() == "0";
    if (isAccepted && keepSignIn(account, reply.results().toMap()))
        return enterMessaging();
    hideHud();
    settings().set(keys::bLoginCX, 0);
    settings().set(keys::bLogin, 0);
    hints::showError(isAccepted ? text("login.fail") : reply.failureText());
    askForInput();
}

void HYLoginViewController::enterMessaging()
{
    session::enterMessaging({this, [this](const std::optional<CPError> &error) {
                                 hideHud();
                                 if (!error)
                                     dismiss();
                                 else if (session::messagingFailure(*error) == text("login.fail"))
                                     logoutAction(); // nobody knows how far the engine got
                             }});
}

void HYLoginViewController::logoutAction()
{
    showHud(text("setting.logoutOngoing"));
    session::leaveMessaging(true, {this, [this](const std::optional<CPError> &error) {
                                       hideHud();
                                       if (error)
                                           hints::showText(error->description);
                                   }});
}
