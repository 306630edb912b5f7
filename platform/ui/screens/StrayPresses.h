#pragma once

#include <QPointer>
#include <QSet>
#include <QWidget>

class PhoneWindow;
class QEventPoint;
class QKeyEvent;
class QTouchEvent;

/// Drops each press that was meant for what had lain there before: of a mouse, a finger or a key that chooses, in
/// something that cannot have been seen yet, and the second click of a double click when the first has changed what
/// lies under the pointer, as one that closes an overlay or a screen does. What comes down beside the phone is for
/// nobody.
class StrayPresses : public QObject
{
public:
    explicit StrayPresses(PhoneWindow *window);

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    bool dropFingers(QTouchEvent &touch);
    bool isStray(const QEventPoint &press);
    bool isStray(const QKeyEvent &press) const;

    PhoneWindow *window;
    QPointer<QWidget> firstTarget; // null once a screen has left
    QPointF firstPlace;
    quint64 secondUntil = 0;
    bool dropsMouse = false; // until the next press
    QSet<int> dropped;       // fingers that are down, by their numbers
};
