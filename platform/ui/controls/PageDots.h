#pragma once

#include "platform/ui/Theme.h"

#include <QWidget>

/// A dot for each page, the current one in its own colour.
class PageDots : public QWidget
{
    Q_OBJECT

public:
    explicit PageDots(QWidget *parent = nullptr) : QWidget(parent) {}

    void setCount(int pages);
    void setCurrent(int page);
    void setColours(const QColor &current, const QColor &others);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    int count = 0;
    int current = 0;
    QColor currentColour = theme::accent;
    QColor otherColour{0xcc, 0xcc, 0xcc};
};
