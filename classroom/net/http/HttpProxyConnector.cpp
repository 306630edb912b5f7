/*
 * Opens a client to the peer by way of the proxy, sends an empty package and, at status 200, turns
 * the client's connection into the transport it hands over. Results go through Answer, which
 * clears the state before it calls the sink. CancelConnect ends an attempt without such a call.
 */
#include "classroom/net/http/HttpProxyConnector.h"

#include "classroom/base/Error.h"
#include "classroom/net/TcpTransport.h"

void CHttpProxyConnector::AsyncConnect(IAcceptorConnectorSink &newSink, const CNetAddress &newPeer,
                                       const ConnectOptions &)
{
    CancelConnect();
    sink = &newSink;
    peer = newPeer;
    client = new CHttpClient(CHttpUrl(peer.GetHost(), peer.GetPort()), proxy);
    client->AsyncOpen(*this);
}

void CHttpProxyConnector::CancelConnect()
{
    sink = nullptr;
    if (const auto last = std::exchange(client, nullptr))
        last->Disconnect(UC_OK);
}

void CHttpProxyConnector::OnConnect(int result, IHttpClient &)
{
    CDataPackage nothing;
    if (result == UC_OK)
        result = client->SendData(nothing);
    if (result != UC_OK)
        Answer(result, nullptr);
}

void CHttpProxyConnector::OnReceive(CDataPackage &, ITransport &)
{
    const int status = client->GetResponseStatus();
    UC_LOG(Info, "CHttpProxyConnector::OnReceive, lState=" << status << " this=" << this);
    if (status != 200) {
        // CProxyConnector gives up on UC_ERROR_PROXY_REFUSED but goes on to its next proxy after
        // UC_ERROR_FAILURE, so a 502 ends the search and a 404 does not.
        Answer(status >= 500 && status < 600 ? UC_ERROR_PROXY_REFUSED : UC_ERROR_FAILURE, nullptr);
        return;
    }
    const CSmartPointer<ITransport> tunnel = CTcpTransport::TakeOver(*client, peer);
    Answer(tunnel ? UC_OK : UC_ERROR_NETWORK, tunnel);
}

void CHttpProxyConnector::OnDisconnect(int reason, ITransport &)
{
    Answer(client->WantsLogin() ? int(UC_ERROR_PROXY_REFUSED) : reason, nullptr);
}

void CHttpProxyConnector::Answer(int result, CSmartPointer<ITransport> transport)
{
    // Saved first because CancelConnect clears it; that way the sink may start another connect
    // from inside the call.
    IAcceptorConnectorSink *const asker = sink;
    CancelConnect();
    if (asker)
        asker->OnConnectIndication(result, std::move(transport), *this);
}
