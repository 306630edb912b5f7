#pragma once

#include <QWidget>

/// Shows that the Tab key has led to a view which paints no such line itself. It lies over all that is in the view.
class FocusRing : public QWidget
{
public:
    explicit FocusRing(QWidget *view);

    bool eventFilter(QObject *view, QEvent *event) override;

protected:
    void paintEvent(QPaintEvent *event) override;
};
