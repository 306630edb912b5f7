#pragma once

#include "app/common/views/FormViewController.h"

/// The first step of a top-up: one of three amounts, or one of the student's own.
class CFTopUpViewController : public FormViewController
{
    Q_OBJECT

public:
    /// From the search for a teacher, the way back leads past that screen too.
    explicit CFTopUpViewController(bool fromOTO = false);

    void viewDidLoad() override;

private:
    QWidget *makeAmountButtons();
    void choose(const QString &amount);
    void nextAction();

    QString rechargeMoney; // the fixed amount that is chosen; empty while the student types one
    QMap<QString, Button *> amountButtons;
    TextField *putNumMoneyField = nullptr;
    Button *nextBtn = nullptr;
};
