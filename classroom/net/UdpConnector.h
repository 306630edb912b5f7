#pragma once

#include "classroom/net/SocketConnector.h"

/// There is nothing to wait for but the peer's address: whether anybody is there shows when it answers.
class CUdpConnector final : public CSocketConnector
{
public:
    CUdpConnector() : CSocketConnector(UC_ERROR_RESOLVE_FAILED) {}

private:
    void Connect(const SocketAddress &address) override;
};
