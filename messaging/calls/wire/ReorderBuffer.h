#pragma once

#include "messaging/calls/wire/video.h"

#include <chrono>
#include <functional>

namespace video {

/// Hands the video's RTP packets on in the order of their numbers. It asks up to four times for one that is missing,
/// and gives up on a gap that has held the others back for too long. It keeps no clock.
class ReorderBuffer
{
public:
    using Time = std::chrono::milliseconds;
    using Deliver = std::function<void(ByteSpan packet)>;
    using Ask = std::function<void(const ResendRequest &)>;

    ReorderBuffer(Deliver deliver, Ask ask);

    /// False for a datagram that is no packet of the video.
    bool put(ByteSpan datagram, Time now);

    bool hasGap() const { return highest != delivered; }
    /// To be called every 20 ms while there is a gap. `delay` is that of one way.
    void mendGaps(Time now, Time delay);

    /// How often the numbers did not follow each other, within the last full hundred of them.
    int lossCount() const { return breaksOfLastHundred; }

private:
    struct Slot {
        Bytes packet; // empty while it is missing
        Time arrival{};
        std::size_t requests = 0;

        void clear();
    };

    Slot &slot(std::uint16_t sequence) { return ring[sequence % window]; }
    void countBreak(std::uint16_t sequence);
    void beginAt(std::uint16_t sequence);
    void deliverInOrder();
    void skipGaps();
    void askForMissing(Time now);

    const Deliver deliver;
    const Ask ask;
    std::vector<Slot> ring{window};
    std::optional<std::uint16_t> previous;
    std::uint16_t delivered = 0, highest = 0;
    Time deliveredArrival{};
    int breaks = 0, breaksOfLastHundred = 0;
};

}
