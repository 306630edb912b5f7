#pragma once

#include <QPointer>
#include <QWidget>

class QMouseEvent;

/// Drops the second click of a double click when the first has changed what lies under the pointer: it was meant for
/// the button that closed an overlay or a screen, not for the one that has taken its place.
class DoubleClickGuard : public QObject
{
public:
    explicit DoubleClickGuard(QWidget *window);

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    bool isStray(const QMouseEvent &press);

    QWidget *window;
    QPointer<QWidget> firstTarget; // null once a screen has left
    QPointF firstPlace;
    quint64 secondUntil = 0;
    bool dropping = false;
};
