#pragma once

#include "platform/ui/screens/ViewController.h"

/// The messaging engine's version, and a way to send its logs to those who run the service.
class DebugViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void uploadLogAction();
};
