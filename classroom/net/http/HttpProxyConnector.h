/*
 * Declares a connector that runs one attempt at a time through an HTTP client and reports its end
 * to a single sink.
 */
#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"
#include "classroom/net/http/HttpClient.h"

/// Has an HTTP proxy open a tunnel to the peer.
class CHttpProxyConnector final : public CReferenceControlTimerDeleteT<IConnector>, private IHttpClientSink
{
public:
    explicit CHttpProxyConnector(std::shared_ptr<CHttpProxyInfo> proxy) : proxy(std::move(proxy)) {}

    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) override;
    void CancelConnect() override;

private:
    // Dropping the last reference ends a running attempt without a word to the sink.
    void OnReleased() override { CancelConnect(); }
    void OnConnect(int result, IHttpClient &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override {}
    void OnDisconnect(int reason, ITransport &) override;
    void Answer(int result, CSmartPointer<ITransport> transport);

    const std::shared_ptr<CHttpProxyInfo> proxy;
    // Not owned; null unless an attempt is running, which is how Answer knows whether anybody
    // still waits.
    IAcceptorConnectorSink *sink = nullptr;
    CNetAddress peer;
    CSmartPointer<CHttpClient> client;
};
