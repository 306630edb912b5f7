#pragma once

#include "platform/ui/screens/ViewController.h"

class Label;
class MenuList;

/// The student's balance, with the ways to its details, to a top-up and to the pay password.
class HYMyWalletViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    QWidget *makeHeader();

    MenuList *list = nullptr;
    Label *nowPrinceLabel = nullptr;
};
