#include "app/account/HYLoginViewController.h"

#include "app/account/ForgetCodeViewController.h"
#include "app/account/RegViewController.h"
#include "app/account/SignIn.h"
#include "app/common/RegularHelp.h"
#include "app/common/VUDFileHelper.h"
#include "app/session/Application.h"
#include "app/session/Session.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

#include <QApplication>

void HYLoginViewController::viewDidLoad()
{
    token = settings().text(keys::token);
    setTitle("登录");
    setLeftItem({.picture = "nav_back", .tapped = [this] { navigtionBarLeftDidTap(); }});
    setBackground({242, 242, 242});
    setupForDismissKeyboard();
    place(new PictureView("tv_logo", this), {70, 13, 180, 98});

    usernameTextField = new TextField("手机号/邮箱", this);
    usernameTextField->reads = RegularHelp::accountOf;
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
    addButton("注册", outlinedButton, {10, 283, 300, 44}, [this] {
        auto *registration = new RegViewController;
        connect(registration, &RegViewController::accountOpened, this, &HYLoginViewController::offer);
        present(new NavigationController(registration));
    });
    addButton("忘记密码?", {.text = theme::faint, .fill = theme::clear, .size = theme::detail}, {110, 327, 100, 30},
              [this] {
                  auto *recovery = new ForgetCodeViewController;
                  connect(recovery, &ForgetCodeViewController::accountRecovered, this, &HYLoginViewController::offer);
                  present(new NavigationController(recovery));
              });
    offer(settings().text(keys::account));
}

void HYLoginViewController::viewWillAppear()
{
    // It may have waited while the student signed in elsewhere.
    if (session::isSignedIn() && settings().text(keys::token) != token)
        dismiss(false);
    else
        askForInput();
}

void HYLoginViewController::offer(const QString &account)
{
    usernameTextField->setText(account);
    passwordTextField->clear();
}

// Nobody can correct a password that cannot be read, so typing replaces it.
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
    // The remembered one goes as the service knows it: some addresses were bound with a blank behind them.
    const QString account =
        usernameTextField->isModified() ? usernameTextField->text() : usernameTextField->displayText();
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
    const auto enter = [this, username] {
        settings().set(keys::account, username);
        dismiss();
    };
    SignIn{.screen = this, .refused = [this] { askForInput(); }, .done = enter}.start(username, password);
}
