#pragma once

#include "classroom/net/tp/TPBase.h"

/// A TP endpoint over a TCP transport. What the transport does not take at once waits here, and until it is gone no
/// more is taken from the layer above.
class CTPTcpBase : public CTPBase
{
public:
    int SendData(CDataPackage &package) override;
    [[nodiscard]] SendLimits GetSendLimits() const override { return {.plain = longestMessage}; }

protected:
    CTPTcpBase(CSmartPointer<ITransport> transport, std::string multicastId)
        : CTPBase(CONNECTION_TP_TCP, std::move(transport), std::move(multicastId))
    {
    }

private:
    int SendUnit(CDataPackage unit) override;
    void SendDisconn(int reason) override;
    void OnRecvRTT2(std::uint32_t rtt, std::uint32_t receivedByPeer) override;
    void OnSend(ITransport &) override;
    int Flush();

    CDataPackage m_sendData;
    int m_waitingUnits = 0;
};
