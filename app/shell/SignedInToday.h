#pragma once

#include <QWidget>

/// Tells the student that the daily sign-in has earned points. It covers the window until it is confirmed.
class SignedInToday : public QWidget
{
    Q_OBJECT

public:
    SignedInToday();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *) override {}
};
