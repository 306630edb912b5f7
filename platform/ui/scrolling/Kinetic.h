#pragma once

#include <QAbstractAnimation>

#include <functional>

/// A position that a finger drags, that flies on when it is let go, and that springs back from past its ends.
class Kinetic : public QAbstractAnimation
{
    Q_OBJECT

public:
    explicit Kinetic(QObject *parent);

    double position() const { return now; }

    /// Where the position may rest, and how long the view is: it gives way that much less past the ends.
    void setRange(double first, double last, double viewLength);

    /// Where a movement that would end at a position shall end instead, as pages and wheels need. Unset: there.
    std::function<double(double end)> rest;

    void grab();
    void drag(double offset); // since grab()
    void release(double velocity);

    void moveTo(double target, bool animated);
    void turnWheel(double distance, bool animated);

    /// The content has grown or shrunk before the position, which follows it; a drag or a flight goes on from there.
    /// Set the new range after it.
    void shift(double distance);

    bool isHeld() const { return held; }
    /// Whether it is seen to move by itself, so that a tap would hit what it was not meant for.
    bool isFlying() const;
    /// Whether it moves because something else than a finger has sent it somewhere.
    bool isSent() const { return state() == Running && !flung; }
    int duration() const override { return -1; }

signals:
    void moved();
    void rested();

protected:
    void updateCurrentTime(int time) override;

private:
    double within(double wanted) const { return qBound(first, wanted, last); }
    void springTo(double goal, double startVelocity);
    void fly(double time);
    void spring(double time);
    void finish();
    void go(double to);

    double now = 0;
    double first = 0;
    double last = 0;
    double viewLength = 1;
    double grabbedAt = 0;
    bool held = false;

    // The movement under way: free flight while there is no target, else a spring that ends there.
    double start = 0;
    double velocity = 0; // points a second
    double speed = 0;    // of this moment
    double target = 0;
    bool free = false;
    bool flung = false;
};
