#pragma once

#include "platform/ui/screens/ViewController.h"

class MenuList;

/// The messaging engine's options, which act at once, and the ways to its further settings.
class SettingsViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void showRows();
    void loginAction();
    void logoutAction();

    MenuList *list = nullptr;
};
