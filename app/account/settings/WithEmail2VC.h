#pragma once

#include "app/common/views/FormViewController.h"

/// Binds an e-mail address to the account, with the code that is sent to it.
class WithEmail2VC : public FormViewController
{
    Q_OBJECT

public:
    WithEmail2VC() : FormViewController("更换邮箱") {}

    void viewDidLoad() override;

private:
    bool checkAddress();
    void getVerifyMethod();
    void finishedChangeEmailMethod();

    TextField *getEmailTextField = nullptr;
    TextField *getVerifyTextField = nullptr;
};
