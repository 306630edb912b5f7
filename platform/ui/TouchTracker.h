#pragma once

#include <QHash>
#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QWidget>

#include <memory>
#include <vector>

class Drag;
class QMouseEvent;
class QWindow;

/// Follows each touch from the press to its end and decides which drag it belongs to, if any. A touch belongs to the
/// window: it goes on whatever becomes of the view under it, and ends once, at the release, or as soon as the window
/// sees that it has missed that or will miss it.
class TouchTracker : public QObject
{
    Q_OBJECT

public:
    static TouchTracker &instance();

    void add(Drag *drag);
    void remove(Drag *drag);
    bool claim(Drag *drag);

    /// What has been pressed in a view is pressed no more: no tap follows. A drag may still begin.
    void forgetPress(const QWidget *view);

    bool eventFilter(QObject *object, QEvent *event) override;

private:
    struct Sample {
        qint64 time;
        QPointF at;
    };

    TouchTracker();
    void follow(const QEvent &event);
    bool keepsFromText(const QWindow &touched, const QMouseEvent &event);
    bool tapText(QPointF end);
    void press(QWidget *target, const QMouseEvent &event);
    void move(const QMouseEvent &event);
    void release(const QMouseEvent &event);
    void lose();
    void end(QPointF velocity);
    void give(Drag *drag);
    void letGo();
    void cancelPress();
    void sample(const QMouseEvent &event);
    QPointF velocity() const;

    QMultiHash<const QWidget *, Drag *> drags;
    QList<QPointer<Drag>> candidates; // who has heard of the touch and may still have it
    QPointer<Drag> owner;
    QPointer<QWidget> target;  // what lies under the press; null once it has gone, as Qt tells it of nothing more then
    QPointer<QWidget> pressed; // the view that has taken the press, and has not heard of its end
    QPointer<QWindow> window;  // where the touch began
    QPointF start;
    quint64 pressTime = 0;
    bool down = false;
    bool isTaken = false;                                  // by a drag, which may have gone since, or by nobody
    bool telling = false;                                  // what the tracker says itself, it does not follow
    std::vector<std::unique_ptr<QMouseEvent>> textPresses; // by a finger, which the text has not heard of
    QList<Sample> samples;
};
