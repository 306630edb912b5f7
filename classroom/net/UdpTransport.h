#pragma once

#include "classroom/net/TransportBase.h"
#include "classroom/net/UdpPortManager.h"

/// Datagrams to and from one peer. It comes from CUdpPortManager.
class CUdpTransport final : public CTransportBase
{
public:
    CUdpTransport(CIPCSap socket, CNetAddress peer, CUdpPortManager::Key key);

    /// Sends the package as one datagram.
    int SendData(CDataPackage &package) override;
    [[nodiscard]] SendLimits GetSendLimits() const override { return {.plain = 65507}; }
    int SetOption(int option, const TransportValue &value) override;
    int GetOption(int option, TransportValue &value) override;

private:
    int GetType() const override;
    bool IsPassing(int error) const override;
    bool OnInput() override;
    void Close() override;

    std::optional<CUdpPortManager::Key> key; // until it leaves its port
};
