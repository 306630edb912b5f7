#include "classroom/net/tp/LossMeasurement.h"

namespace {

std::uint32_t percentLost(std::uint32_t sent, std::uint32_t received)
{
    return received < sent ? std::uint32_t(std::uint64_t(sent - received) * 100 / sent) : 0;
}

} // namespace

void LossMeasurement::Evaluate(std::uint32_t sent, std::uint32_t receivedByPeer)
{
    rate = percentLost(sent, receivedByPeer);
    intervalRate = percentLost(sent - lastSent, receivedByPeer - lastReceived);
    BeginInterval(sent, receivedByPeer);
}

void LossMeasurement::BeginInterval(std::uint32_t sent, std::uint32_t receivedByPeer)
{
    lastSent = sent;
    lastReceived = receivedByPeer;
}
