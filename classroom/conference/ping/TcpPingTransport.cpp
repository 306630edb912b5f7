/*
 * Lets a connector try the addresses, sends the stored request over the connection it delivers and
 * converts the unit that comes back for the owner. Connector and transport follow one another
 * within an attempt, and Close ends whichever is there. A failure on the way just shortens the
 * wait for the next attempt.
 */
#include "classroom/conference/ping/TcpPingTransport.h"

#include "classroom/net/tp/TPMgr.h"

namespace {

PingAnswer answerOf(const CAlbPingResponseEx &unit)
{
    return {{int(unit.response.result), unit.response.connectServer, unit.response.topServer, unit.ipOwner, unit.idcId,
             unit.configuration, unit.hostId},
            unit.otherServers};
}

} // namespace

void CTcpPingTransport::Connect()
{
    connector = CTPMgr::CreateDetectionConnector();
    // An address with a web port is also allowed to go through a proxy.
    for (const CNetAddress &address : addresses)
        connector->AddConnection(CONNECTION_TP_TCP | (IsWebPort(address.GetPort()) ? CONNECTION_PROXY : 0), address);
    RetryAfter(longestAttempt);
    connector->StartDetectionConnect(*this, {});
}

void CTcpPingTransport::Close()
{
    // Both members are emptied before the call on the old object, so a call back from it finds
    // nothing left to close.
    if (const auto last = std::exchange(connector, nullptr))
        last->CancelConnect();
    if (const auto last = std::exchange(transport, nullptr))
        last->Disconnect(UC_OK);
}

void CTcpPingTransport::OnConnectIndication(int result, CSmartPointer<ITransport> connected, IConnector &)
{
    connector = nullptr;
    if (result != UC_OK)
        return RetryAfter(afterFailure);
    transport = std::move(connected);
    transport->SetOption(TP_OPT_TRANSPORT_TCP_NODELAY, 0);
    transport->Open(*this);
    // A copy, because SendData takes a package it may change and the original must serve later
    // attempts.
    CDataPackage message = request;
    if (transport->SendData(message) != UC_OK)
        RetryAfter(afterFailure);
}

void CTcpPingTransport::OnReceive(CDataPackage &package, ITransport &)
{
    RetryAfter(afterFailure); // in case this is nothing that ends the ping
    const CAlbPingBase pdu = CAlbPingBase::Decode(package);
    // The plain response is wrapped in an extended one whose other fields keep their defaults, so
    // one conversion does for both.
    if (const auto *plain = pdu.As<CAlbPingResponse>())
        Answer(answerOf({.response = *plain}));
    else if (const auto *extended = pdu.As<CAlbPingResponseEx>())
        Answer(answerOf(*extended));
    else if (const auto *info = pdu.As<CAlbPingInfo>())
        owner.HandlePingInfo(info->xml);
    else if (pdu)
        UC_LOG(Warn, "CTcpPingTransport::OnReceive, wrong pdu type=" << pdu.GetType());
    else
        UC_LOG(Warn, " CTcpPingTransport::OnReceive, CAN'T DECODE PDU this=" << this);
}

void CTcpPingTransport::OnDisconnect(int, ITransport &) { RetryAfter(afterFailure); }
