#pragma once

#include <QPointF>

/// How a circle of items turns: a finger turns it, a quick swipe lets it run on and slow down, and it always comes to
/// rest with its items on fixed places. Angles are in radians and grow clockwise on the screen.
class RotateMotion
{
public:
    static constexpr double tick = 0.1; // seconds between the steps of a circle that runs on

    explicit RotateMotion(int items);

    double startAngle() const { return angle; }

    /// A finger, seen from the circle's centre. It catches the circle at the angle at which that is seen standing.
    void begin(QPointF at, double standing = 0);
    void move(QPointF to);

    /// The finger has left after so many seconds. The circle rests, or runs on by the finger's last move in each tick:
    /// then step() it.
    void end(double seconds, QPointF lastMove = {});

    bool isPlaying() const { return playing; }
    void step();

private:
    void snap();

    double place; // the angle from one item to the next
    double angle = 0;
    double turned = 0; // since begin()
    double speed = 0;  // in radians a tick
    bool playing = false;
    QPointF finger;
};
