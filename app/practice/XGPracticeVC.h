#pragma once

#include "platform/ui/screens/ViewController.h"

/// The menu of practice and tests, with the choice of the section that the student works in.
class XGPracticeVC : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
};
