#pragma once

#include "platform/ui/screens/ViewController.h"

/// All of a message that is too long for its bubble. Its links can be tapped.
class WholeTextViewController : public ViewController
{
    Q_OBJECT

public:
    explicit WholeTextViewController(const QString &content) : content(content) {}

    void viewDidLoad() override;

private:
    const QString content;
};
