#pragma once

#include "platform/ui/screens/ViewController.h"

/// The home page: a turning menu of what a student can learn with, around the button for instant tutoring. The bar has
/// the way to scanning and to the pushes. At a start it may show a notice of the service.
class XGIndexViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;

    /// Open the homework list and the screen for a question, or for a stranger the login screen.
    void homeWorkList();
    void Questionandanswer();

private:
    void TurntableView();
    void select(int item);
    [[nodiscard]] bool checkLogin();
    void open(ViewController *screen);
    void startTutoring();

    void showPushButton();
    void loadPush(const QVariantMap &payload);
    void loadRollPicture();
    void offerNotice(const QVariantList &notices);
    void showNotice(const QVariantMap &notice);
    void openNotice(const QVariantMap &notice);

    bool showNoticeView = true;
};
