#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"
#include "classroom/net/http/TlsTransport.h"

/// Speaks TLS over whatever connection another connector opens. Lives on a network thread.
class CTlsConnector final : public CReferenceControlTimerDeleteT<IConnector>, private IAcceptorConnectorSink
{
public:
    explicit CTlsConnector(CSmartPointer<IConnector> connector) : connector(std::move(connector)) {}

    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) override;
    void CancelConnect() override;

private:
    void OnReleased() override { CancelConnect(); }
    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override;
    void Answer(int result);

    const CSmartPointer<IConnector> connector;
    IAcceptorConnectorSink *sink = nullptr;
    std::string host;
    CSmartPointer<CTlsTransport> session; // while it shakes hands
};
