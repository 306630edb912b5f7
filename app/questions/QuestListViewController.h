#pragma once

#include "platform/ui/screens/ViewController.h"

/// The questions that the student has put to teachers.
class QuestListViewController : public ViewController
{
    Q_OBJECT

public:
    /// Opened from the me tab, it has no button for a new question.
    explicit QuestListViewController(bool whereFrom = false) : whereFrom(whereFrom) {}

    void viewDidLoad() override;

private:
    const bool whereFrom;
};
