#pragma once

#include <QHash>
#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QWidget>

class Drag;
class QMouseEvent;

/// Follows each touch from down to up and decides which drag it belongs to, if any.
class TouchTracker : public QObject
{
    Q_OBJECT

public:
    static TouchTracker &instance();

    void add(Drag *drag);
    void remove(Drag *drag);
    void claim(Drag *drag);

    bool eventFilter(QObject *object, QEvent *event) override;

private:
    struct Sample {
        qint64 time;
        QPointF at;
    };

    TouchTracker();
    bool press(QWidget *target, const QMouseEvent &event);
    bool move(const QMouseEvent &event);
    bool release(const QMouseEvent &event);
    void sample(const QMouseEvent &event);
    QPointF velocity() const;

    QMultiHash<const QWidget *, Drag *> drags;
    QList<QPointer<Drag>> candidates;
    QPointer<Drag> owner;
    QPointer<QWidget> pressed; // what the touch would have gone to; null until it has heard of it
    QPointF start;
    quint64 pressTime = 0;
    bool down = false;
    bool cancelling = false;
    QList<Sample> samples;
};
