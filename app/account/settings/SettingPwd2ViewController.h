#pragma once

#include "app/common/views/FormViewController.h"

/// Takes the new login password, twice. Afterwards the student signs in anew.
class SettingPwd2ViewController : public FormViewController
{
    Q_OBJECT

public:
    SettingPwd2ViewController() : FormViewController("设置密码") {}

    void viewDidLoad() override;

private:
    void pressJumpNextMethod();

    TextField *sendPWTextField = nullptr;
    TextField *againSendPWTextField = nullptr;
};
