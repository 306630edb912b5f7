#pragma once

#include "platform/ui/screens/ViewController.h"

class MenuList;
class ZZFeedbackViewController;

/// The ways to another phone number, e-mail address or password, to feedback, to an empty cache, and out.
class MySettingViewController : public ViewController
{
    Q_OBJECT

public:
    using ViewController::ViewController;

    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    void showRows();
    void clearCache();

    MenuList *myTableView = nullptr;
    ZZFeedbackViewController *feedbackVC = nullptr; // keeps its text from one visit to the next
    QString mobile;
};
