#include "app/home/RotateMotion.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;
constexpr double flingSpeed = 6;   // radians a second
constexpr double slowest = 0.1;    // radians a tick
constexpr double friction = 1.03;  // in each tick
constexpr double tolerance = 1e-6; // of a place: what adding up angles may have left

// The centre lies in no direction.
double angleBetween(QPointF from, QPointF to)
{
    if (from.isNull() || to.isNull())
        return 0;
    return std::remainder(std::atan2(to.y(), to.x()) - std::atan2(from.y(), from.x()), fullTurn);
}

}

RotateMotion::RotateMotion(int items) : place(fullTurn / items) {}

void RotateMotion::begin(QPointF at, double standing)
{
    playing = false;
    angle = standing;
    turned = 0;
    finger = at;
}

void RotateMotion::move(QPointF to)
{
    const double turn = angleBetween(std::exchange(finger, to), to);
    angle += turn;
    turned += turn;
}

void RotateMotion::end(double seconds, QPointF lastMove)
{
    speed = angleBetween(finger - lastMove, finger);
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

// To the next place in the direction away from the beginning.
void RotateMotion::snap()
{
    const double places = angle / place;
    const double nearest = std::round(places);
    if (std::abs(places - nearest) < tolerance)
        angle = nearest * place;
    else
        angle = (places < 0 ? std::floor(places) : std::ceil(places)) * place;
}
