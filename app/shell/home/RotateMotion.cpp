#include "app/shell/home/RotateMotion.h"

#include <cmath>
#include <numbers>

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;
constexpr double flingSpeed = 6;   // radians a second
constexpr double slowest = 0.1;    // radians a tick
constexpr double friction = 1.03;  // in each tick
constexpr double tolerance = 1e-6; // of a place: what adding up angles may have left

}

RotateMotion::RotateMotion(int items) : place(fullTurn / items) {}

void RotateMotion::begin(QPointF at)
{
    playing = false;
    turned = 0;
    speed = 0;
    finger = at;
}

void RotateMotion::move(QPointF to)
{
    const QPointF from = std::exchange(finger, to);
    // The centre lies in no direction.
    speed = from.isNull() || to.isNull()
        ? 0 : std::remainder(std::atan2(to.y(), to.x()) - std::atan2(from.y(), from.x()), fullTurn);
    angle += speed;
    turned += speed;
}

void RotateMotion::end(double seconds)
{
    playing = std::abs(turned) > flingSpeed * seconds;
    if (!playing)
        snap();
}

void RotateMotion::step()
{
    playing = std::abs(speed) >= slowest;
    if (!playing)
        return snap();
    angle += speed;
    speed /= friction;
}

/// To the next place in the direction away from the beginning.
void RotateMotion::snap()
{
    const double places = angle / place;
    const double nearest = std::round(places);
    if (std::abs(places - nearest) < tolerance)
        angle = nearest * place;
    else
        angle = (places < 0 ? std::floor(places) : std::ceil(places)) * place;
}
