#pragma once

#include "app/common/views/FormViewController.h"

/// The name under which the student's messages are pushed to others.
class EditNicknameViewController : public FormViewController
{
    Q_OBJECT

public:
    EditNicknameViewController();

    void viewDidLoad() override;

private:
    void doSave();

    TextField *nickTextField = nullptr;
};
