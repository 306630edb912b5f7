#pragma once

#include <QWidget>

#include <functional>

/// Asks a student whose school is not known to tell it. It covers the window, and there is one way out: the one to the
/// school picker.
class SchoolPrompt : public QWidget
{
    Q_OBJECT

public:
    explicit SchoolPrompt(std::function<void()> confirmed);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *) override {}
};
