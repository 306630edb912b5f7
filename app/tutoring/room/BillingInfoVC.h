#pragma once

#include "platform/ui/screens/ViewController.h"

#include <QVariantMap>

class Label;

/// The last screen of a lesson: how long it took, what it cost and what is left. Without a bill it takes the stored
/// one, or waits for it on the tutoring channel. Leaving closes that channel.
class BillingInfoVC : public ViewController
{
    Q_OBJECT

public:
    explicit BillingInfoVC(const QVariantMap &socketDict);

    void viewDidLoad() override;
    void viewRemoved() override;

private:
    void createUI();
    Label *addColumn(int quarters, const QString &picture, const QString &caption, const QColor &colour);
    void connectSocketIO();
    void noSocketData();
    void assignmentInfo();
    void backBtnMethod();

    QVariantMap socketDict;
    Label *totleTime = nullptr, *consumeMoney = nullptr, *remainingMoney = nullptr;
    QWidget *firstOrderImageView = nullptr;
};
