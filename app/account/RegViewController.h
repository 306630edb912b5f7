#pragma once

#include "app/common/views/FormViewController.h"

#include <optional>

class Reply;

/// Where a new student opens an account with a phone number, the code that is sent to it, and a password. The student
/// is signed in at once, and finds new tabs. It is shown in a navigation stack of its own.
class RegViewController : public FormViewController
{
    Q_OBJECT

public:
    RegViewController() : FormViewController("注册") {}

    void viewDidLoad() override;

signals:
    void accountOpened(const QString &account);

protected:
    void returnFrom(TextField &field) override;

private:
    QWidget *makeAgreement();
    void holdAtWrongNumber();
    void sendCode();
    bool areInputsValid() const;
    void regstLogin();
    void registered(const Reply &reply);
    void signIn();

    TextField *putMobileNum = nullptr;
    TextField *verifyNum = nullptr;
    TextField *codeNum = nullptr;
    TextField *confirmCodeNum = nullptr;
    SendCodeButton *sendButton = nullptr;
    Button *agreeBtn = nullptr;
    std::optional<QString> registeredNumber; // the account exists, though its sign-in may have failed
};
