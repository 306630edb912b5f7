#pragma once

#include <QObject>
#include <QPoint>
#include <QPointF>

#include <functional>

class QWidget;

/// A finger's drag over a view and everything in it. Once the finger has moved far enough along the axis, the touch
/// belongs to the drag: the button or row beneath it hears no tap. Of several drags the innermost that fits wins.
/// A fling is a drag that ends fast.
class Drag : public QObject
{
    Q_OBJECT

public:
    enum class Axis { Horizontal, Vertical, Any };

    static constexpr int slop = 8; // points that a resting finger may wander

    Drag(QWidget *view, Axis axis);
    ~Drag() override;

    /// Whether a touch that started at a point, and has moved by an offset, may become this drag. Unset: always.
    std::function<bool(QPoint start, QPoint offset)> mayBegin;

    /// Takes the touch that is under way, however far it has moved; false when what it came down on has gone.
    bool claim();

    QWidget *view() const { return dragged; }
    bool fits(QPoint start, QPoint offset) const;

signals:
    void touched(QPoint at);
    void began(QPoint at);
    void moved(QPoint offset, QPoint at); // by so much since the finger came down
    void ended(QPointF velocity);         // in points a second

    /// A touch has ended, or has become someone else's, without having been this drag.
    void released();

private:
    QWidget *dragged;
    Axis axis;
};
