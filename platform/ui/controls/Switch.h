#pragma once

#include "platform/ui/controls/Button.h"

/// On or off: isChecked(), and toggled() for a change.
class Switch : public Button
{
    Q_OBJECT

public:
    explicit Switch(QWidget *parent = nullptr);

    QSize sizeHint() const override { return {50, 30}; }

protected:
    void paintEvent(QPaintEvent *event) override;
};
