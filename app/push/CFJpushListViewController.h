#pragma once

#include "platform/ui/screens/ViewController.h"

class PagedList;

/// The messages that the service has pushed to this device. A tap on one marks it as read and opens its page.
class CFJpushListViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

    /// Coming back from a page, the student finds it marked as read.
    void viewWillAppear() override;

private:
    void open(int row);

    PagedList *list = nullptr;
    bool hasNews = false;
};
