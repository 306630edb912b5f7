#pragma once

#include "platform/ui/controls/Panel.h"

#include <array>

class Button;

/// The box of the pay-password entry: a title, six cells that fill with dots, and two buttons. It keeps the digits no
/// longer than it needs them.
class ZCTradeInputView : public Panel
{
    Q_OBJECT

public:
    ZCTradeInputView(const QString &mytitle, QWidget *parent);
    ~ZCTradeInputView() override { wipe(); }

    void append(int digit);
    void removeLast();
    /// Does nothing before the sixth digit.
    void confirm();

signals:
    void okClicked(const QString &password);
    void cancleClicked();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void setCount(int digits);
    void wipe();

    std::array<char, 6> nums = {};
    int count = 0;
    Button *okBtn;
};
