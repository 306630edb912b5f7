#pragma once

#include <QWidget>

/// A red number on a tab, a row or a picture; gone when there is nothing to count. It is placed by its middle.
class Badge : public QWidget
{
    Q_OBJECT

public:
    explicit Badge(QWidget *parent);

    void setCount(int count);
    int count() const { return number; }
    void moveCentre(QPoint at);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    int number = 0;
};
