#pragma once

#include "messaging/people/CPPushNotificationOptions.h"
#include "platform/ui/screens/ViewController.h"

class MenuList;

/// What pushes show of a message, and when there are none. Nothing changes until the student saves.
class PushNotificationViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void showRows();
    void choose(CPPushNotificationOptions::NoDisturb status);
    void savePushOptions();

    /// Only what the student has touched, so that no other change is undone.
    CPPushNotificationOptions edited;
    MenuList *list = nullptr;
};
