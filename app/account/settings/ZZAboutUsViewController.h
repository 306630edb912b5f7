#pragma once

#include "platform/ui/screens/ViewController.h"

/// The client's version, and the ways to the people behind it.
class ZZAboutUsViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void mobelTel();
    void httpBtn();
};
