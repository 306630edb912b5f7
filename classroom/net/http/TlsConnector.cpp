#include "classroom/net/http/TlsConnector.h"

#include "classroom/base/Error.h"

void CTlsConnector::AsyncConnect(IAcceptorConnectorSink &newSink, const CNetAddress &peer,
                                 const ConnectOptions &options)
{
    CancelConnect();
    sink = &newSink;
    host = peer.GetHost();
    connector->AsyncConnect(*this, peer, options);
}

void CTlsConnector::CancelConnect()
{
    sink = nullptr;
    connector->CancelConnect();
    if (const auto last = std::exchange(session, nullptr))
        last->Disconnect(UC_OK);
}

void CTlsConnector::OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &)
{
    if (result != UC_OK) {
        Answer(result);
        return;
    }
    session = new CTlsTransport(std::move(transport), host);
    session->Handshake([this](int shaken) { Answer(shaken); });
}

void CTlsConnector::Answer(int result)
{
    const CSmartPointer<CTlsTransport> opened = std::exchange(session, nullptr);
    if (IAcceptorConnectorSink *const asker = std::exchange(sink, nullptr))
        asker->OnConnectIndication(result, result == UC_OK ? opened : nullptr, *this);
}
