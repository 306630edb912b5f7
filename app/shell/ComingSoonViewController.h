#pragma once

#include "platform/ui/ViewController.h"

/// Stands where a screen is still being made, and says so in one friendly sentence.
class ComingSoonViewController : public ViewController
{
    Q_OBJECT

public:
    /// The state is what the screen would tell first of all, such as that there is no connection.
    explicit ComingSoonViewController(const QString &title, const QString &state = {});

    void viewDidLoad() override;

private:
    QString state;
};
