#pragma once

#include "classroom/base/EngineClock.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/tp/RequestInterval.h"
#include "classroom/net/tp/UdpLink.h"

#include <map>
#include <optional>
#include <vector>

/// The receiving end of channel data over UDP, such as voice: asks for what is missing, but only as long as it is worth
/// having. Peers number one channel; a second one would be taken for repeats of the first.
class CUdpRecvBufferRTT
{
public:
    explicit CUdpRecvBufferRTT(IUdpLink &link) : link(link) {}

    /// In order, a message waits for those before it, but not longer than the maximum delay. Else each goes up at once.
    bool ordered = false;
    std::uint16_t maximumDelay = 1000; // milliseconds

    void RecvData(std::uint32_t number, CDataPackage payload);

    void StopTimer() { deliveryTimer.Cancel(); }

private:
    struct Record {
        CDataPackage payload; // empty once it has gone up
        std::uint32_t arrival = GetTickCount();
        std::optional<std::uint32_t> request; // when the gap before it was last asked for
    };

    /// Moves on over what is here, and over gaps that waited long enough.
    void Advance(bool overGaps);
    [[nodiscard]] bool WaitedEnough(std::uint32_t number, const Record &record) const;
    void OnTimer();
    void CheckRequest();
    std::vector<std::uint32_t> CollectMissing();

    IUdpLink &link;
    std::uint32_t m_nCallbackSN = 0; // the next one expected
    std::map<std::uint32_t, Record> records;
    std::uint32_t lastAck = GetTickCount();
    std::uint32_t m_dwMissNum = 0; // given up
    RequestInterval m_dwDelay{800};
    CTimerWrapper deliveryTimer;
};
