#pragma once

#include "app/wallet/PaymentChannels.h"
#include "platform/ui/screens/ViewController.h"

/// The second step of a top-up: the choice of the payment program. Once paid, it returns past the amount screen.
class CFBalanceOfPrepaidViewController : public ViewController
{
    Q_OBJECT

public:
    /// The amount is a text of yuan.
    explicit CFBalanceOfPrepaidViewController(const QString &strPrice) : strPrice(strPrice) {}

    void viewDidLoad() override;

private:
    void order(Channel channel);
    void alipayAnswered(bool isPaid);
    void finish();

    QString strPrice;
    bool hasOrdered = false; // here, and not at another such screen
};
