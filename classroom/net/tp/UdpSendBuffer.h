#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/net/tp/TPPdu.h"
#include "classroom/net/tp/UdpLink.h"

#include <deque>

// The sending end of the reliable stream over UDP: cuts messages into numbered units, keeps them until the peer has
// them, and sends again what got lost.
class CUdpSendBuffer {
public:
    static constexpr std::size_t capacity = 0x40000;

    explicit CUdpSendBuffer(IUdpLink &link);

    // The units carry at most `maxPackSize` bytes of the message.
    void SendRUDPData(CDataPackage message, std::size_t maxPackSize);
    [[nodiscard]] bool HasRoom() const { return m_dwCurrentBuffer < capacity; }
    [[nodiscard]] std::size_t GetBufferedLength() const { return m_dwCurrentBuffer; }

    // The transport has room again: sends the units that it refused.
    void SendWaiting();

    void Ack(const CTPPduACK &pdu);
    void Ack(const CTPPduNACK &pdu);

    void StartTimer();
    void StopTimer() { resendTimer.Cancel(); }

private:
    struct Sent {
        CDataPackage unit;
        std::uint32_t number;
        std::uint32_t time;
    };

    void AddData(CDataPackage unit);
    void Acknowledge(std::uint32_t next);
    // The bytes sent.
    std::size_t SendAgain(Sent &sent);
    // Sends the oldest units again when the peer has not answered for a while.
    void OnTimer();

    IUdpLink &link;
    std::deque<Sent> waiting; // their numbers follow each other
    std::size_t refused = 0;  // the last of them, which the transport had no room for
    std::size_t m_dwCurrentBuffer = 0;
    std::uint32_t nextNumber = 0;
    std::uint32_t lastProgress;
    CTimerWrapper resendTimer;
};
