#pragma once

#include "platform/ui/ViewController.h"

class Button;
class Label;

/// The me tab: who is signed in, and the way out; for nobody, the way in.
class MyViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    void addDownloads();
    void enterOrLeave();

    Label *name = nullptr;
    Label *account = nullptr;
    Button *door = nullptr;
};
