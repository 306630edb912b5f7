#pragma once

#include "classroom/net/tp/TPBase.h"
#include "classroom/net/tp/UdpRecvBuffer.h"
#include "classroom/net/tp/UdpRecvBufferRTT.h"
#include "classroom/net/tp/UdpSendBuffer.h"

#include <array>

/// What TP endpoints over UDP know beside the options of the others.
enum TPUdpOption : int {
    TP_OPT_SEND_BUFFER_USED = 1010, // bytes of the reliable stream that the peer has not confirmed
    TP_OPT_MAX_PACK_SIZE = 1030,    // of the payload of a datagram
    TP_OPT_MAX_DELAY = 1031,        // how long channel data waits for what is missing before it, in milliseconds
    TP_OPT_ORDERED_DELIVERY = 1032, // whether channel data goes up in order
};

/// A TP endpoint over a UDP transport. Beside plain messages, which may get lost, it carries a reliable stream of any
/// length and, for voice and the like, a channel whose messages are sent again only as long as they are of use.
class CTPUdpBase : public CTPBase, private IUdpLink
{
public:
    int SendData(CDataPackage &package) override { return SendDataByUDP(package, SEND_PLAIN, 0, 0); }
    int SendDataByUDP(CDataPackage &package, unsigned mode, int lifetime, std::uint8_t channel) override;
    [[nodiscard]] SendLimits GetSendLimits() const override;
    int SetOption(int option, const TransportValue &value) override;
    int GetOption(int option, TransportValue &value) override;

protected:
    CTPUdpBase(CSmartPointer<ITransport> transport, std::string multicastId);

    bool OnPdu(CTPPdu &pdu) override;
    int SendUnit(CDataPackage unit) override { return SendRaw(std::move(unit)); }
    void StartTimers() override;
    void StopTimers() override;

private:
    struct SentToChannel {
        std::uint32_t number = 0;
        CDataPackage unit;
    };

    int SendPlainData(CDataPackage &package);
    int SendRUDPData(CDataPackage &package);
    int SendChannelData(CDataPackage &package, std::uint8_t channel);
    void ResendChannelData(const CTPPduNACK &request);
    template <class Pdu>
    void OnAck(const Pdu &pdu);
    void RecvChannelData(std::uint32_t number, CDataPackage payload);
    void SendDisconn(int reason) override;
    void OnRecvRTT2(std::uint32_t rtt, std::uint32_t receivedByPeer) override;
    void OnSend(ITransport &) override;

    bool IsOpen() const override { return m_status == Status::Open; }
    int SendRaw(CDataPackage unit) override;
    void Deliver(CDataPackage message) override { DeliverData(std::move(message)); }
    void GiveUp(int reason) override { Close(reason); }

    std::size_t m_nMaxPackSize = 1360;
    CUdpSendBuffer m_send_buffer{*this};
    CUdpRecvBuffer m_recv_buffer{*this};
    CUdpRecvBufferRTT m_recv_bufferrtt{*this};
    bool m_needOnSend = false;
    std::array<std::uint32_t, 256> m_channelNumbers = {}; // the next one of each channel
    std::array<SentToChannel, 512> m_send_bufferrtt;      // by number; the channels share it
    std::uint32_t m_lastLossTime = GetTickCount();
};
