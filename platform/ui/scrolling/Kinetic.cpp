#include "platform/ui/scrolling/Kinetic.h"

#include "platform/ui/Theme.h"

#include <cmath>

namespace {

constexpr double slowing = 0.5;  // seconds of flight at full speed that a fling is worth
constexpr double stiffness = 14; // of the spring, per second
constexpr double slowest = 15;   // points a second that nobody sees
constexpr double steady = 60;    // points a second at which a tap hits what it was meant for
constexpr double near = 22;      // points from its end at which it does so too in what nobody has flung: half a row
constexpr double give = 0.55;    // how much of a drag past the end is followed

}

Kinetic::Kinetic(QObject *parent) : QAbstractAnimation(parent) {}

bool Kinetic::isFlying() const
{
    // A page that has almost come is still another than the one that was seen.
    const bool isNear = !flung && !rest && std::abs(target - now) < near;
    return state() == Running && std::abs(speed) > steady && !isNear;
}

void Kinetic::setRange(double from, double to, double length)
{
    first = from;
    last = std::max(from, to);
    viewLength = std::max(1.0, length);
    if (state() == Running && !free)
        target = within(target);
    else if (state() != Running && !held)
        go(within(now));
}

void Kinetic::grab()
{
    stop();
    held = true;
    grabbedAt = now;
}

void Kinetic::drag(double offset)
{
    const double wanted = grabbedAt - offset;
    const double past = wanted - within(wanted);
    const double followed = (1 - 1 / (std::abs(past) * give / viewLength + 1)) * viewLength;
    go(within(wanted) + std::copysign(followed, past));
}

void Kinetic::release(double fingerVelocity)
{
    held = false;
    flung = true;
    const double speed = -fingerVelocity;
    if (now != within(now))
        return springTo(within(now), 0);
    if (rest)
        return springTo(within(rest(now + speed * slowing)), speed);
    stop();
    start = now;
    velocity = speed;
    free = true;
    QAbstractAnimation::start();
}

void Kinetic::moveTo(double goal, bool animated)
{
    flung = false;
    if (animated && theme::isAnimated())
        return springTo(within(goal), 0);
    stop();
    go(within(goal));
    emit rested();
}

void Kinetic::turnWheel(double distance, bool animated)
{
    if (!held)
        moveTo((state() == Running && !free ? target : now) + distance, animated);
}

void Kinetic::shift(double distance)
{
    for (double *position : {&now, &grabbedAt, &start, &target})
        *position += distance;
}

void Kinetic::springTo(double goal, double startVelocity)
{
    stop();
    start = now;
    velocity = startVelocity;
    target = goal;
    free = false;
    QAbstractAnimation::start();
}

void Kinetic::updateCurrentTime(int time)
{
    const double t = time / 1000.0;
    if (free)
        fly(t);
    else
        spring(t);
}

void Kinetic::fly(double t)
{
    const double decay = std::exp(-t / slowing);
    speed = velocity * decay;
    go(start + velocity * slowing * (1 - decay));
    if (now != within(now))
        springTo(within(now), speed);
    else if (std::abs(speed) < slowest)
        finish();
}

void Kinetic::spring(double t)
{
    const double distance = start - target;
    const double decay = std::exp(-stiffness * t);
    const double pull = velocity + stiffness * distance;
    const double left = (distance + pull * t) * decay;
    speed = (velocity - stiffness * pull * t) * decay;
    // Some way into the movement, since one with a speed of its own may start at its target.
    const bool done = std::abs(left) < 0.5 && decay < 0.1;
    go(done ? target : target + left);
    if (done)
        finish();
}

void Kinetic::finish()
{
    stop();
    emit rested();
}

void Kinetic::go(double to)
{
    if (to == now)
        return;
    now = to;
    emit moved();
}
