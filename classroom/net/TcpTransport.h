#pragma once

#include "classroom/net/TransportBase.h"

/// A stream over a connected TCP socket. It keeps nothing back: what the socket does not take stays with the sender.
class CTcpTransport final : public CTransportBase
{
public:
    CTcpTransport(CIPCSap socket, CNetAddress peer);
    /// A new transport on the socket of one that has opened a tunnel to the peer, so that nothing of that talk hears
    /// what comes through it. Null when the tunnel has fallen in already.
    [[nodiscard]] static CSmartPointer<ITransport> TakeOver(ITransport &tunnel, const CNetAddress &peer);

    int SendData(CDataPackage &package) override;

private:
    int GetType() const override;
    bool OnInput() override;
};
