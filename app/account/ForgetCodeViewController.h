#pragma once

#include "app/common/views/FormViewController.h"

class Reply;

/// Lets a student who has forgotten the password set a new one, with a code that the service sends to the student's
/// phone or e-mail address. It is shown in a navigation stack of its own.
class ForgetCodeViewController : public FormViewController
{
    Q_OBJECT

public:
    ForgetCodeViewController() : FormViewController("找回密码") {}

    void viewDidLoad() override;

signals:
    void accountRecovered(const QString &account);

protected:
    void returnFrom(TextField &field) override;

private:
    enum class Road { None, Email, Phone };

    /// How the account can be reached; the student is told when it cannot.
    Road road() const;
    static bool hasWorked(Road road, const Reply &reply);

    void sendCode();
    void codeSent(Road road, const Reply &reply);

    bool areInputsValid(Road road) const;
    void forgetPassWord();
    void passwordSet(Road road, const Reply &reply);

    TextField *putMobileNum = nullptr;
    TextField *verifyNum = nullptr;
    TextField *codeField1 = nullptr;
    TextField *codeField2 = nullptr;
    SendCodeButton *obtainBtn = nullptr;
};
