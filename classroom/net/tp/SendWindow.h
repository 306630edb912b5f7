#pragma once

#include <cstddef>

/// How much of a stream may be underway. At most as much as a socket holds that nobody reads: so it begins. When much
/// of a round trip gets lost the line is narrower, and the window closes by a third; while all goes well it opens
/// again, bit by bit. A few losses are mere chance, and change nothing.
class SendWindow
{
public:
    [[nodiscard]] bool HasRoom(std::size_t length) const;
    void Send(std::size_t length);
    void Confirm(std::size_t length);
    /// It is sent again at once.
    void Lose(std::size_t length);

private:
    static constexpr std::size_t largest = 212'992; // the default of Linux, which counts more than the bytes

    void EndRound();

    std::size_t size = largest;
    std::size_t underway = 0;
    /// Of this round trip, which ends when as much has arrived as could be underway.
    std::size_t arrived = 0, lost = 0;
};
