#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"
#include "classroom/net/DnsManager.h"

// Finds the peer's addresses and tries them one after the other. Lives on a network thread.
class CSocketConnector : public CReferenceControlTimerDeleteT<IConnector> {
public:
    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) final;
    void CancelConnect() override;

protected:
    // Begins with this address, and ends with Answer or, when that fails, TryNext.
    virtual void Connect(const SocketAddress &address) = 0;
    void Answer(int result, CSmartPointer<ITransport> transport);
    void TryNext();

    CNetAddress peer;
    std::optional<CNetAddress> local;

private:
    void OnReleased() override { CancelConnect(); }

    IAcceptorConnectorSink *sink = nullptr;
    CDnsManager::Request request;
    std::vector<SocketAddress> addresses; // still to try, the next one last
};
