#pragma once

#include "platform/ui/screens/ViewController.h"

/// The listening papers of the student's section.
class XGHearingPaperListVC : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
};
