#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/net/tp/SendWindow.h"
#include "classroom/net/tp/TPPdu.h"
#include "classroom/net/tp/UdpLink.h"

#include <deque>

/// The sending end of the reliable stream over UDP: cuts messages into numbered units, keeps them until the peer has
/// them, and sends again what got lost.
class CUdpSendBuffer
{
public:
    explicit CUdpSendBuffer(IUdpLink &link) : link(link) {}

    [[nodiscard]] bool HasRoom() const;
    [[nodiscard]] std::size_t GetBufferedLength() const { return m_dwCurrentBuffer; }
    /// Takes a message of any length. The units carry at most `maxPackSize` bytes of it.
    void SendRUDPData(CDataPackage message, std::size_t maxPackSize);
    /// Sends what waits, as far as the window and the socket can take it.
    void SendWaiting();

    void Ack(const CTPPduACK &pdu);
    void Ack(const CTPPduNACK &pdu);

    void StartTimer();
    void StopTimer() { resendTimer.Cancel(); }

private:
    struct Sent {
        CDataPackage unit;
        std::uint32_t time;
        bool wasLost = false;
    };

    template <class Pdu>
    void AddData(Pdu pdu);
    /// Everything before this number has arrived.
    void Acknowledge(std::uint32_t next);
    void SendAgain(std::size_t place);
    void OnTimer();

    IUdpLink &link;
    std::uint32_t nextNumber = 0;
    std::deque<CDataPackage> waiting;
    std::deque<Sent> underway; // those that the peer has not confirmed, without gaps
    std::uint32_t firstUnderway = 0;
    SendWindow window;
    std::size_t m_dwCurrentBuffer = 0;
    std::uint32_t lastProgress = GetTickCount();
    int silences = 0; // since then
    CTimerWrapper resendTimer;
};
