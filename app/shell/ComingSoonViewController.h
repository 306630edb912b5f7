#pragma once

#include "platform/ui/ViewController.h"

/// Stands where a screen is still being made, and says so in one friendly sentence.
class ComingSoonViewController : public ViewController
{
    Q_OBJECT

public:
    explicit ComingSoonViewController(const QString &title);

    void viewDidLoad() override;
};
