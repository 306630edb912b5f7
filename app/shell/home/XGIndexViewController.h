#pragma once

#include "platform/ui/ViewController.h"

/// The home page: a turning menu of what a student can learn with, around the button for instant tutoring. The bar has
/// the way to scanning and to the pushes. At a start it may show a notice of the service.
class XGIndexViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewWillDisappear() override;

private:
    void TurntableView();
    void select(int item);
    void open(ViewController *screen);
    void startTutoring();

    void showPushButton();
    void loadRollPicture();
    void showNotice(const QVariantMap &notice);
    void openNotice(const QVariantMap &notice);
    void createShcoolDz();

    QPointer<QWidget> schoolPrompt;
    bool showNoticeView = true;
};
