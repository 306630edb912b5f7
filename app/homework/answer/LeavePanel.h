#pragma once

#include <QWidget>

/// Asks a student who leaves a homework whether to save the answers as a draft. There is no way around the question.
class LeavePanel : public QWidget
{
    Q_OBJECT

public:
    LeavePanel();

signals:
    void gaveUp();
    void wantsDraft();

protected:
    void paintEvent(QPaintEvent *event) override;
};
