#pragma once

#include "app/common/views/FormViewController.h"

class Reply;

/// Asks for the login password before something that protects the account is changed, and goes on to that change.
class PasswordCheckViewController : public FormViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

protected:
    struct Rules {
        const char *title;
        ViewController *(*next)();
        bool clearsWrongPassword = true;
        bool takesEveryRefusalAsWrong = false;
    };

    explicit PasswordCheckViewController(const Rules &rules) : FormViewController(rules.title), rules(rules) {}

private:
    void checked(const Reply &reply);

    const Rules rules;
    TextField *passwordField = nullptr;
};

struct ExchangeMobileVC : PasswordCheckViewController {
    ExchangeMobileVC();
};

struct SettingPwdVC : PasswordCheckViewController {
    SettingPwdVC();
};

struct WithEmailVC : PasswordCheckViewController {
    WithEmailVC();
};
