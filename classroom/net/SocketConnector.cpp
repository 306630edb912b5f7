#include "classroom/net/SocketConnector.h"

#include "classroom/base/Error.h"
#include "classroom/base/Singleton.h"

void CSocketConnector::AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer,
                                    const ConnectOptions &options)
{
    CancelConnect();
    this->sink = &sink;
    this->peer = peer;
    local = options.local;
    request = CSingletonT<CDnsManager>::Instance().AsyncResolve(peer.GetHost(),
                                                                [this](int, const CDnsManager::Addresses &found) {
                                                                    addresses = found;
                                                                    failure = unreachable;
                                                                    TryAll();
                                                                });
}

void CSocketConnector::CancelConnect()
{
    sink = nullptr;
    request.reset();
    addresses.clear();
}

void CSocketConnector::TryNext(int result)
{
    failure = result;
    if (!HasNext()) {
        if (!IsTrying())
            Answer(failure, nullptr);
        return;
    }
    SocketAddress address = addresses[next++];
    address.SetPort(peer.GetPort());
    Connect(address);
}

void CSocketConnector::Answer(int result, CSmartPointer<ITransport> transport)
{
    UC_LOG(Info, "CSocketConnector::Answer, peer=" << peer.ToString() << " result=" << result << " this=" << this);
    IAcceptorConnectorSink *const asker = sink;
    CancelConnect();
    if (asker)
        asker->OnConnectIndication(result, std::move(transport), *this);
}
