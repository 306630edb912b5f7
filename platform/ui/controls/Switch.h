#pragma once

#include <QAbstractButton>

/// On or off: isChecked(), and toggled() for a change.
class Switch : public QAbstractButton
{
    Q_OBJECT

public:
    explicit Switch(QWidget *parent = nullptr);

    QSize sizeHint() const override { return {50, 30}; }

protected:
    void paintEvent(QPaintEvent *event) override;
};
