#pragma once

#include "platform/ui/scrolling/Scroller.h"

/// A view that scrolls what is laid into content(). It is as long as the views in it reach, plus a margin.
class ScrollView : public Scroller
{
    Q_OBJECT

public:
    explicit ScrollView(QWidget *parent = nullptr, Qt::Orientation axis = Qt::Vertical);

    QWidget *content() const { return inner; }

    /// Room after the last view.
    void setEndMargin(int points);

    /// Measures the content anew; a touch, the wheel and a new size do it too.
    void measure();

protected:
    void arrange() override;
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    Qt::Orientation axis;
    QWidget *inner;
    int endMargin = 0;
};
