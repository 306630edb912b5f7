#pragma once

#include "app/common/views/FormViewController.h"

/// Sets a new pay password, for a student who can show the code that was sent to the account's phone.
class CFVerifyAccountViewController : public FormViewController
{
    Q_OBJECT

public:
    CFVerifyAccountViewController() : FormViewController("验证账号") {}

    void viewDidLoad() override;

private:
    void verifyBtnAtcion();
    void finish(const QString &password);

    TextField *verifyField = nullptr;
    SendCodeButton *verifyBtn = nullptr;
};
