#pragma once

#include "platform/ui/screens/ViewController.h"

class Button;
class PageDots;
class PageView;

/// What a student sees first of all: three pages on what the client can do. A swipe or a tap turns them, and the last
/// one has the way in.
class StartPageViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    QWidget *makePage(int page);
    void finish();

    PageView *pages = nullptr;
    PageDots *dots = nullptr;
};
