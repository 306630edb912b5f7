#pragma once

#include "classroom/base/Reactor.h"
#include "classroom/net/IPCSap.h"
#include "classroom/net/SocketConnector.h"

class CTcpConnector final : public CSocketConnector, private IEventHandler
{
public:
    CTcpConnector() : CSocketConnector(UC_ERROR_CONNECT_FAILED) {}

    void CancelConnect() override;

private:
    ~CTcpConnector() override { CloseSocket(); }

    void Connect(const SocketAddress &address) override;
    int GetHandle() const override { return socket.GetHandle(); }
    bool OnOutput() override;
    void CloseSocket();

    std::shared_ptr<CThreadWrapper> thread = CThreadManager::GetCurrentThread();
    CIPCSap socket;
};
