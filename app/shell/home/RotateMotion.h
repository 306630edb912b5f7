#pragma once

#include <QPointF>

/// How a circle of items turns: a finger turns it, a quick swipe lets it run on and slow down, and it always comes to
/// rest with its items on fixed places. Angles are in radians and grow clockwise on the screen.
class RotateMotion
{
public:
    static constexpr double tick = 0.1; // seconds between the steps of a circle that runs on

    RotateMotion() = default;
    explicit RotateMotion(int items);

    double startAngle() const { return angle; }

    /// A finger, seen from the circle's centre.
    void begin(QPointF at);
    void move(QPointF to);

    /// The finger has left after so many seconds. The circle rests, or runs on: then step() it.
    void end(double seconds);

    bool isPlaying() const { return playing; }
    void step();

private:
    void snap();

    double place = 1; // the angle from one item to the next
    double angle = 0;
    double turned = 0; // since begin()
    double speed = 0;  // in radians a tick
    bool playing = false;
    QPointF finger;
};
