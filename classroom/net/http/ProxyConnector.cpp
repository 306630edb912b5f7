/*
 * Tries the proxies for a peer one after another until one yields a transport. AsyncConnect
 * fetches the list, TryNext starts on its front entry, and OnConnectIndication either answers the
 * sink or drops that entry and calls TryNext again. The front of the list therefore has to match
 * the running connector until its result is in.
 */
#include "classroom/net/http/ProxyConnector.h"

#include "classroom/base/Error.h"
#include "classroom/base/Singleton.h"
#include "classroom/net/TcpConnector.h"
#include "classroom/net/http/HttpProxyConnector.h"
#include "classroom/net/http/SocksProxyConnector.h"

using namespace std::chrono_literals;

CSmartPointer<IConnector> MakeProxyConnector(std::shared_ptr<CHttpProxyInfo> proxy)
{
    if (proxy->GetType() == ProxyType::Http)
        return new CHttpProxyConnector(std::move(proxy));
    // Both SOCKS types share this connector, which is given a TCP connector of its own to work
    // with.
    return new CSocksProxyConnector(std::move(proxy), new CTcpConnector);
}

void CProxyConnector::AsyncConnect(IAcceptorConnectorSink &newSink, const CNetAddress &newPeer, const ConnectOptions &)
{
    CancelConnect();
    sink = &newSink;
    peer = newPeer;
    proxies.clear();
    // The name may come from a server, and it goes to the proxy as it is.
    if (IsHostName(peer.GetHost()))
        proxies = CSingletonT<CProxyManager>::Instance().GetProxyInfo(peer.GetHost(), peer.GetPort() == 443);
    TryNext(UC_ERROR_CONNECT_FAILED);
}

void CProxyConnector::CancelConnect()
{
    sink = nullptr;
    // An answer that TryNext has put off must not arrive after a cancel.
    failure.Cancel();
    if (const auto last = std::exchange(connector, nullptr))
        last->CancelConnect();
}

void CProxyConnector::TryNext(int lastResult)
{
    // The sink gets the result of the last proxy tried, or UC_ERROR_CONNECT_FAILED when there was
    // none to try.
    if (proxies.empty()) {
        // Later, because this may still be the call that began it all.
        failure.Schedule(0s, 1, [this, lastResult] { Answer(lastResult, nullptr); });
        return;
    }
    connector = MakeProxyConnector(proxies.front());
    connector->AsyncConnect(*this, peer, {});
}

void CProxyConnector::OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &)
{
    if (result == UC_OK) {
        Answer(result, std::move(transport));
    } else if (result == UC_ERROR_PROXY_REFUSED) { // the proxy works, and another would hardly say otherwise
        Answer(result, nullptr);
    } else {
        CSingletonT<CProxyManager>::Instance().ResetProxyInfo(proxies.front());
        // Only after ResetProxyInfo, which is still given the front entry.
        proxies.erase(proxies.begin());
        TryNext(result);
    }
}

void CProxyConnector::Answer(int result, CSmartPointer<ITransport> transport)
{
    IAcceptorConnectorSink *const asker = sink;
    CancelConnect();
    if (asker)
        asker->OnConnectIndication(result, std::move(transport), *this);
}
