#include "messaging/calls/wire/ReorderBuffer.h"

#include "media/RtpHeader.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace video {

namespace {

// A missing packet is asked for when the one behind it has waited this long; or, the one before it, 50 ms longer.
constexpr std::array requestTimes{50ms, 200ms, 400ms, 650ms};
constexpr auto leastPatience = 1000ms, hopelessDelay = 5000ms;

int distance(std::uint16_t from, std::uint16_t to) { return std::int16_t(to - from); }

}

void ReorderBuffer::Slot::clear()
{
    packet.clear();
    requests = 0;
}

ReorderBuffer::ReorderBuffer(Deliver deliver, Ask ask) : deliver(std::move(deliver)), ask(std::move(ask)) {}

bool ReorderBuffer::put(ByteSpan datagram, Time now)
{
    const auto header = media::RtpHeader::read(datagram);
    if (!header || datagram.size() == header->size || header->version != 2 || header->payloadType != payloadType)
        return false;
    const std::uint16_t sequence = header->sequence;
    if (!previous || std::abs(distance(delivered, sequence)) >= int(window))
        beginAt(sequence);
    countBreak(sequence);
    if (distance(delivered, sequence) <= 0)
        return true;

    slot(sequence).packet.assign(datagram.begin(), datagram.end());
    slot(sequence).arrival = now;
    if (distance(highest, sequence) > 0)
        highest = sequence;
    deliverInOrder();
    return true;
}

void ReorderBuffer::countBreak(std::uint16_t sequence)
{
    if (previous && distance(*previous, sequence) != 1)
        ++breaks;
    if (sequence % 100 == 0)
        breaksOfLastHundred = std::exchange(breaks, 0);
    previous = sequence;
}

void ReorderBuffer::beginAt(std::uint16_t sequence)
{
    while (hasGap())
        slot(++delivered).clear();
    delivered = highest = sequence - 1;
}

void ReorderBuffer::deliverInOrder()
{
    while (hasGap() && !slot(delivered + 1).packet.empty()) {
        Slot &next = slot(++delivered);
        deliveredArrival = next.arrival;
        deliver(next.packet);
        next.clear();
    }
}

void ReorderBuffer::mendGaps(Time now, Time delay)
{
    if (delay >= hopelessDelay || now - deliveredArrival > std::max(leastPatience, 3 * delay))
        skipGaps();
    askForMissing(now);
}

// Whatever lies before the last gap is of no use to the decoder.
void ReorderBuffer::skipGaps()
{
    std::uint16_t lastGap = highest;
    while (lastGap != delivered && !slot(lastGap).packet.empty())
        --lastGap;
    while (delivered != lastGap)
        slot(++delivered).clear();
    deliverInOrder();
}

void ReorderBuffer::askForMissing(Time now)
{
    Time nextArrival = now;
    for (std::uint16_t sequence = highest; sequence != delivered; --sequence) {
        Slot &it = slot(sequence);
        if (!it.packet.empty()) {
            nextArrival = it.arrival;
        } else if (it.requests < requestTimes.size()
                   && now - std::min(nextArrival, deliveredArrival + 50ms) > requestTimes[it.requests]) {
            ++it.requests;
            ask({sequence, sequence});
        }
    }
}

}
