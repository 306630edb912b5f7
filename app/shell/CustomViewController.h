#pragma once

#include "platform/ui/TabBarController.h"

class NavigationController;

/// The client's three tabs: home, messages, me.
class CustomViewController : public TabBarController
{
    Q_OBJECT

public:
    explicit CustomViewController(QWidget *parent = nullptr);

    /// Brings the home tab forward and opens a screen on it, with the tab bar away.
    void openAtHome(ViewController *screen);
};
