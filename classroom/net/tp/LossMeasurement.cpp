#include "classroom/net/tp/LossMeasurement.h"

namespace {

// With less than this the rate of an interval is mere chance.
constexpr std::uint32_t enoughBytes = 40960;

std::uint32_t percentLost(std::uint32_t sent, std::uint32_t received)
{
    return received < sent ? std::uint32_t(std::uint64_t(sent - received) * 100 / sent) : 0;
}

} // namespace

void LossMeasurement::Evaluate(std::uint32_t sent, std::uint32_t receivedByPeer)
{
    const std::uint32_t sentSince = sent - lastSent;
    rate = percentLost(sent, receivedByPeer);
    intervalRate = percentLost(sentSince, receivedByPeer - lastReceived);
    if (intervalRate > rate && sentSince < enoughBytes)
        intervalRate = rate;
    lastSent = sent;
    lastReceived = receivedByPeer;
}
