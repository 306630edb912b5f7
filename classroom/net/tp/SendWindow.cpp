#include "classroom/net/tp/SendWindow.h"

#include <algorithm>

namespace {

constexpr std::size_t step = 2304;

// The memory that a datagram takes up in a socket.
std::size_t weightOf(std::size_t length) { return length > 600 ? 2304 : length > 90 ? 1280 : 832; }

} // namespace

bool SendWindow::HasRoom(std::size_t length) const { return underway + weightOf(length) <= size; }

void SendWindow::Send(std::size_t length) { underway += weightOf(length); }

void SendWindow::Lose(std::size_t length) { lost += weightOf(length); }

void SendWindow::Confirm(std::size_t length)
{
    underway -= weightOf(length);
    arrived += weightOf(length);
    if (arrived >= size)
        EndRound();
}

void SendWindow::EndRound()
{
    // What came behind a gap stays underway until that is filled, for several round trips on a far and lossy line.
    size = lost * 4 > arrived ? std::max(largest / 2, size * 2 / 3) : std::min(largest, size + step);
    arrived = lost = 0;
}
