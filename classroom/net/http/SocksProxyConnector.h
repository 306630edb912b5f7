#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"
#include "classroom/net/http/HttpProxyInfo.h"

/// Has a SOCKS proxy of version 4 or 5 connect to the peer. A name is left to the proxy to resolve.
class CSocksProxyConnector final : public CReferenceControlTimerDeleteT<IConnector>,
                                   private IAcceptorConnectorSink,
                                   private ITransportSink
{
public:
    /// `connector` reaches the proxy.
    CSocksProxyConnector(std::shared_ptr<CHttpProxyInfo> proxy, CSmartPointer<IConnector> connector)
        : proxy(std::move(proxy)), connector(std::move(connector))
    {
    }

    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) override;
    void CancelConnect() override;

private:
    enum class State { Idle, AskingMethod, AskingConnect };

    void OnReleased() override { CancelConnect(); }
    void OnConnectIndication(int result, CSmartPointer<ITransport> opened, IConnector &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override {}
    void OnDisconnect(int reason, ITransport &) override;

    void Send(const std::string &bytes, State next);
    std::string MakeConnectRequest() const;
    void Answer(int result);

    const std::shared_ptr<CHttpProxyInfo> proxy;
    const CSmartPointer<IConnector> connector;
    IAcceptorConnectorSink *sink = nullptr;
    CNetAddress peer;
    CSmartPointer<ITransport> transport; // to the proxy
    State state = State::Idle;
};
