#pragma once

#include "platform/ui/screens/ViewController.h"

#include <QVariant>

class Label;
class PagedList;
class Reply;

/// The student's points: their total, and what changed them.
class MyIntegralViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    QWidget *makeBadge();
    std::optional<QVariantList> take(const Reply &reply);

    PagedList *list = nullptr;
    Label *total_integralLable = nullptr;
};
