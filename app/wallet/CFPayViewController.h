#pragma once

#include "app/wallet/PaymentChannels.h"
#include "platform/ui/screens/ViewController.h"

class Button;
class MenuList;

/// Where a student buys a recorded lesson: from the balance, behind the pay password, or with a payment program. It
/// closes itself once the lesson is paid.
class CFPayViewController : public ViewController
{
    Q_OBJECT

public:
    /// The price is a text of yuan.
    CFPayViewController(const QString &strLukeId, const QString &strPrice) : strLukeId(strLukeId), strPrice(strPrice) {}

    void viewDidLoad() override;
    void viewWillAppear() override { ToObtainWallet(); }

private:
    void ToObtainWallet();
    void showRows();
    void confirmPayAction();
    void askForPassword();
    void offerToSetPassword();
    void orderFromBalance();
    void balanceOrderAnswered(const Reply &reply);
    void createBalanceChongzhiDz();
    void payOrder(const Reply &order);
    void finish();

    QString strLukeId;
    QString strPrice;
    QString balance; // empty while it is not known
    Channel payIndex = Channel::Balance;
    MenuList *list = nullptr;
    Button *confirmPay = nullptr;
};
