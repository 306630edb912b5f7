#pragma once

#include <QPointer>
#include <QWidget>

class QKeyEvent;
class QPointerEvent;

/// Drops each press that was meant for what had lain there before: of a mouse, a finger or a key that chooses, in
/// something that cannot have been seen yet, and the second click of a double click when the first has changed what
/// lies under the pointer, as one that closes an overlay or a screen does.
class StrayPresses : public QObject
{
public:
    explicit StrayPresses(QWidget *window);

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    bool isStray(const QPointerEvent &press);
    bool isStray(const QKeyEvent &press) const;

    QWidget *window;
    QPointer<QWidget> firstTarget; // null once a screen has left
    QPointF firstPlace;
    quint64 secondUntil = 0;
    bool dropsMouse = false, dropsTouch = false; // until the next press
};
