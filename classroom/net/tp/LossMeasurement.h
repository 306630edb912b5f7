#pragma once

#include <cstdint>

/// How much of what one end of a connection sent has arrived at the other, in percent: over all and since the last
/// evaluation.
struct LossMeasurement {
    bool enabled = false;
    std::uint32_t rate = 0;
    std::uint32_t intervalRate = 0;
    std::uint32_t lastSent = 0;
    std::uint32_t lastReceived = 0;

    /// Both count all bytes of the connection, and wrap.
    void Evaluate(std::uint32_t sent, std::uint32_t receivedByPeer);
    /// Leaves the rates as they are.
    void BeginInterval(std::uint32_t sent, std::uint32_t receivedByPeer);
};
