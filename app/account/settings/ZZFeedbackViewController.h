#pragma once

#include "app/common/views/FormViewController.h"

class CountedTextArea;

/// Sends the student's opinion to those who make the service.
class ZZFeedbackViewController : public FormViewController
{
    Q_OBJECT

public:
    explicit ZZFeedbackViewController(QWidget *parent) : FormViewController("意见反馈", parent) {}

    void viewDidLoad() override;

private:
    void submitBtn();

    CountedTextArea *feedbackView = nullptr;
};
