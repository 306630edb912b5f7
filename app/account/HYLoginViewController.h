#pragma once

#include "app/common/VUDFileHelper.h"
#include "platform/ui/screens/ViewController.h"

class TextField;

/// Where a student signs in with a phone number or an e-mail address; it closes itself once that has worked.
/// A navigation stack of its own gives it its title and the way back, as in destinations::login().
class HYLoginViewController : public ViewController
{
    Q_OBJECT

public:
    /// Whether the way back leads to the screen that asked for the sign-in, in place of new tabs.
    bool backView = false;

    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    void offer(const QString &account);
    void askForInput();
    void navigtionBarLeftDidTap();
    void returnFromPassword();

    void loginAction();
    void loginWithUsername(const QString &username, const QString &password);

    const QString endedLogin = settings().text(keys::token);
    TextField *usernameTextField = nullptr;
    TextField *passwordTextField = nullptr;
};
