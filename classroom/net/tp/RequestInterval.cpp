#include "classroom/net/tp/RequestInterval.h"

#include "classroom/base/EngineClock.h"

#include <algorithm>

namespace {

constexpr std::uint32_t shortest = 20;

} // namespace

// One that was asked for before may come as the answer to that.
void RequestInterval::CountRequest(std::uint32_t last)
{
    if (since || last <= number)
        return;
    number = last;
    since = GetTickCount();
}

void RequestInterval::CountArrival(std::uint32_t arrived)
{
    if (!since || arrived != number)
        return;
    const std::uint32_t took = GetTickCount() - *since;
    // What took longer may have been lost again, and says little of the line.
    usual = took < usual ? (usual + took) / 2 : (15 * usual + took) / 16;
    since.reset();
}

std::uint32_t RequestInterval::milliseconds() const { return std::clamp(2 * usual, shortest, longest); }
