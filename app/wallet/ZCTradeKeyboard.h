#pragma once

#include "platform/ui/controls/Panel.h"

/// The number pad of the pay-password entry.
class ZCTradeKeyboard : public Panel
{
    Q_OBJECT

public:
    explicit ZCTradeKeyboard(QWidget *parent);

signals:
    void numberClicked(int digit);
    void deleteClicked();
    void hideClicked();
};
