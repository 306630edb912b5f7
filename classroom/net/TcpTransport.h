#pragma once

#include "classroom/net/TransportBase.h"

// A stream over a connected TCP socket. It keeps nothing back: what the socket does not take stays with the sender.
class CTcpTransport final : public CTransportBase {
public:
    CTcpTransport(CIPCSap socket, CNetAddress peer);

    int SendData(CDataPackage &package) override;

private:
    int GetType() const override;
    bool OnInput() override;
};
