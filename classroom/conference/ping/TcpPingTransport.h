/*
 * Holds what an attempt over TCP needs: the connector while addresses are tried, then the
 * transport that it delivered. The request comes ready made and is kept unchanged for as many
 * attempts as it takes.
 */
#pragma once

#include "classroom/conference/ping/PingTransport.h"
#include "classroom/net/DetectionConnector.h"

/// Sends the ping as a unit, to the first of the addresses that takes a connection.
class CTcpPingTransport final : public CPingTransport, private IAcceptorConnectorSink, private ITransportSink
{
public:
    CTcpPingTransport(Owner &owner, std::vector<CNetAddress> addresses, CDataPackage request)
        : CPingTransport(owner), addresses(std::move(addresses)), request(std::move(request))
    {
    }

    void Connect() override;

private:
    void Close() override;
    void OnConnectIndication(int result, CSmartPointer<ITransport> connected, IConnector &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override {}
    void OnDisconnect(int, ITransport &) override;

    const std::vector<CNetAddress> addresses;
    const CDataPackage request;
    CSmartPointer<CDetectionConnector> connector;
    // Stays set after a disconnect, until Close takes it away before the next attempt.
    CSmartPointer<ITransport> transport;
};
