#pragma once

#include "classroom/base/EngineClock.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/tp/RequestInterval.h"
#include "classroom/net/tp/TPPdu.h"
#include "classroom/net/tp/UdpLink.h"

#include <map>
#include <optional>

/// The receiving end of the reliable stream over UDP: puts units in order and messages together, and asks for what is
/// missing.
class CUdpRecvBuffer
{
public:
    explicit CUdpRecvBuffer(IUdpLink &link) : link(link) {}

    void RecvData(CTPPduRUDPData pdu) { RecvData(pdu.number, {std::move(pdu.payload), {}}); }
    void RecvData(CTPPduRUDPDataSplitFirst pdu) { RecvData(pdu.number, {std::move(pdu.payload), pdu.total}); }

    /// While it is paused nothing goes up and nothing is confirmed, so the sender runs out of room.
    void SetPaused(bool pause);
    [[nodiscard]] bool IsPaused() const { return paused; }

    void StopTimer();

private:
    struct Part {
        CDataPackage payload;
        std::optional<std::uint32_t> total;  // of the message that begins here
        std::uint32_t time = GetTickCount(); // of the arrival, or of the last request for the gap before it
        bool asked = false;                  // there was one
    };

    void RecvData(std::uint32_t number, Part part);
    void DeliverHeld();
    void Deliver(Part part);
    /// Asks for what is missing, or tells how far everything is here.
    void CheckRequest(bool fromTimer);
    std::vector<std::uint32_t> CollectMissing();
    /// Whether it is time to ask for the gap before this part, with so many parts from this one on.
    [[nodiscard]] bool IsDue(const Part &part, std::size_t behind) const;
    bool WaitedTooLong(std::uint32_t missing);
    void SendAck();
    void WakeUp(bool soon);

    IUdpLink &link;
    std::uint32_t m_nCallbackSN = 0; // the next one to deliver
    std::map<std::uint32_t, Part> held;
    bool paused = false;
    CDataPackage message; // as far as it is here
    std::size_t messageRest = 0;
    std::size_t unacknowledged = 0; // bytes
    RequestInterval m_dwReqeustInterval{1500};
    std::uint32_t watched = 0; // the first missing number, and since when it is that
    std::optional<std::uint32_t> watchedSince;
    CTimerWrapper requestTimer;
    bool wakesSoon = false;
};
