#pragma once

#include "app/chat/rows/Router.h"

/// The speech bubble around a message. Each kind has a static sizeFor(model), so that rows are measured without views.
class CPChatBaseBubbleView : public QWidget
{
public:
    using QWidget::QWidget;

    /// The bubble has its size for the model by then.
    virtual void setModel(const MessageModelPtr &next);

protected:
    static constexpr int padding = 8;
    static constexpr int tail = 5;

    /// The size of a bubble with that content, and the content's place in this one.
    static QSize around(QSize content) { return content + QSize(2 * padding + tail, 2 * padding); }
    QRect contentFrame() const;

    /// Makes a tap on the view, this one or one in it, the event.
    void routeTaps(QWidget *view, RouterEvent::Name name);

    void paintEvent(QPaintEvent *event) override;

    MessageModelPtr model;
};
