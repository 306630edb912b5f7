#pragma once

#include "platform/ui/controls/Panel.h"

class QAbstractButton;
class QEventPoint;

/// The number pad of the pay-password entry. Who types quickly has the next finger down before the last one is up.
class ZCTradeKeyboard : public Panel
{
    Q_OBJECT

public:
    explicit ZCTradeKeyboard(QWidget *parent);

signals:
    void numberClicked(int digit);
    void deleteClicked();
    void hideClicked();

protected:
    bool event(QEvent *event) override;

private:
    void follow(const QEventPoint &point);
    void letGo();

    QAbstractButton *key = nullptr; // under the finger that came last
    int finger = 0;                 // that one's number
};
