#pragma once

#include "app/common/views/FormViewController.h"

/// Takes the account's new phone number with the code that is sent to it. Afterwards the student signs in anew.
class ExchangeMobile2VC : public FormViewController
{
    Q_OBJECT

public:
    ExchangeMobile2VC() : FormViewController("更换账号") {}

    void viewDidLoad() override;

private:
    void getVerifyMethod();
    void finishedExchangeMobileMethod();

    TextField *exchangeMobileTextField = nullptr;
    TextField *verifyTextField = nullptr;
    SendCodeButton *codeBtn = nullptr;
};
