#pragma once

#include "platform/ui/screens/ViewController.h"

class PagedList;

/// What came into the balance and what left it, the newest first.
class CFPaymentDetailsViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    PagedList *list = nullptr;
};
