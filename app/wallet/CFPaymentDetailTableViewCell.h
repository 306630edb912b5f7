#pragma once

#include <QWidget>

class Label;

/// One change of the balance or of the points: what it was for, when, and by how much.
class CFPaymentDetailTableViewCell : public QWidget
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 62;

    explicit CFPaymentDetailTableViewCell(QWidget *parent);

    /// The time is in seconds since 1970. A gain gets its plus sign here.
    void fill(const QString &type, const QString &time, const QString &amount, bool isGain);

private:
    Label *typeLabel;
    Label *timeLabel;
    Label *moneyLable;
};

using IntegralTableViewCell = CFPaymentDetailTableViewCell;
