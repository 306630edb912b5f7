#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/Connector.h"
#include "classroom/net/http/ProxyMgr.h"

/// Reaches the peer through the first of the configured proxies that can do it. What it opens looks like a plain TCP
/// connection. Lives on a network thread.
class CProxyConnector final : public CReferenceControlTimerDeleteT<IConnector>, private IAcceptorConnectorSink
{
public:
    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) override;
    void CancelConnect() override;

private:
    void OnReleased() override { CancelConnect(); }
    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override;
    void TryNext(int lastResult);
    void Answer(int result, CSmartPointer<ITransport> transport);

    IAcceptorConnectorSink *sink = nullptr;
    CNetAddress peer;
    CProxyManager::Proxies proxies; // the first one is being tried
    CSmartPointer<IConnector> connector;
    CTimerWrapper failure;
};

/// Reaches the peer through this proxy.
[[nodiscard]] CSmartPointer<IConnector> MakeProxyConnector(std::shared_ptr<CHttpProxyInfo> proxy);
