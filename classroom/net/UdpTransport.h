#pragma once

#include "classroom/net/TransportBase.h"

// Datagrams to and from one peer, over a socket that is connected to it, so that the system keeps strangers out.
class CUdpTransport final : public CTransportBase {
public:
    // Transports to different peers may name the same local address and share its port. Null with errno set when the
    // socket cannot be had.
    [[nodiscard]] static CSmartPointer<CUdpTransport> Connect(
        const CNetAddress &peer, const std::optional<CNetAddress> &local);

    // Sends the package as one datagram.
    int SendData(CDataPackage &package) override;

private:
    using CTransportBase::CTransportBase;

    int GetType() const override;
    bool OnInput() override;
};
