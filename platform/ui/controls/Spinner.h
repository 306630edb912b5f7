#pragma once

#include <QBasicTimer>
#include <QColor>
#include <QWidget>

/// The turning spokes that say: something is under way. It turns only while it is seen.
class Spinner : public QWidget
{
    Q_OBJECT

public:
    explicit Spinner(const QColor &colour, QWidget *parent = nullptr);

protected:
    void paintEvent(QPaintEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void timerEvent(QTimerEvent *event) override;

private:
    QColor colour;
    QBasicTimer timer;
    int turn = 0;
};
