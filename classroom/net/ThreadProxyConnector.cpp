#include "classroom/net/ThreadProxyConnector.h"

#include "classroom/base/Error.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/ThreadProxyTransport.h"

// One connect. What is private is touched on the network thread only, `asker` on the user's.
class CThreadProxyConnector::Attempt : public IAcceptorConnectorSink, public std::enable_shared_from_this<Attempt>
{
public:
    Attempt(CThreadProxyConnector &asker, IAcceptorConnectorSink &sink, std::shared_ptr<CThreadWrapper> user,
            std::shared_ptr<CThreadWrapper> network)
        : user(std::move(user)), network(std::move(network)), asker(&asker), sink(sink)
    {
    }

    void Start(const Factory &makeConnector, const CNetAddress &peer, const ConnectOptions &options);
    void Stop();
    // Brings the answer to the user's thread, from whichever thread.
    void Tell(int result, CSmartPointer<ITransport> transport);

    const std::shared_ptr<CThreadWrapper> user;
    const std::shared_ptr<CThreadWrapper> network; // none when the engine has lost it
    CThreadProxyConnector *asker;                  // none once it is answered or cancelled
    IAcceptorConnectorSink &sink;

private:
    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override;
    void Deliver(int result, const CSmartPointer<ITransport> &transport); // on the user's thread

    CSmartPointer<IConnector> connector;
    CTimerWrapper timeout;
};

void CThreadProxyConnector::Attempt::Start(const Factory &makeConnector, const CNetAddress &peer,
                                           const ConnectOptions &options)
{
    connector = makeConnector();
    if (!connector) {
        Tell(UC_ERROR_CONNECT_FAILED, nullptr);
        return;
    }
    if (options.timeout > EngineClock::duration::zero()) {
        timeout.Schedule(options.timeout, 1, [this] {
            Stop();
            Tell(UC_ERROR_CONNECT_TIMEOUT, nullptr);
        });
    }
    connector->AsyncConnect(*this, peer, options);
}

void CThreadProxyConnector::Attempt::Stop()
{
    timeout.Cancel();
    if (connector) {
        connector->CancelConnect();
        connector.reset();
    }
}

void CThreadProxyConnector::Attempt::OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &)
{
    timeout.Cancel();
    // It is still at work in this call.
    network->Dispose(std::make_shared<CSmartPointer<IConnector>>(std::move(connector)));

    BindThread request{network, {}, {}};
    if (transport)
        transport->SetOption(TP_OPT_BIND_THREAD, &request);
    if (user == network) {
        // At once: what came in with the answer is handed up next, and nobody would hear it.
        Deliver(result, transport);
        return;
    }
    if (transport)
        transport = CThreadProxyTransport::Make(std::move(transport), user, result);
    Tell(result, std::move(transport));
}

void CThreadProxyConnector::Attempt::Tell(int result, CSmartPointer<ITransport> transport)
{
    user->GetMsgQueue().Post(
        [self = shared_from_this(), result, transport = std::move(transport)] { self->Deliver(result, transport); });
}

void CThreadProxyConnector::Attempt::Deliver(int result, const CSmartPointer<ITransport> &transport)
{
    if (CThreadProxyConnector *const connector = std::exchange(asker, nullptr)) {
        const auto self = std::move(connector->attempt);
        sink.OnConnectIndication(result, transport, *connector);
    } else if (transport) {
        transport->Disconnect(UC_ERROR_QUEUE_STOPPED);
    }
}

void CThreadProxyConnector::AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer,
                                         const ConnectOptions &options)
{
    CancelConnect();
    user = CReferenceControlTimerDeleteT::GetLastThread();
    UC_CHECK(user, sink.OnConnectIndication(UC_ERROR_CONNECT_FAILED, nullptr, *this));
    const auto network = user->GetReactor() ? user : CThreadManager::Instance().GetDefaultNetworkThread();
    attempt = std::make_shared<Attempt>(*this, sink, user, network);
    const auto start = [attempt = attempt, makeConnector = makeConnector, peer, options] {
        attempt->Start(makeConnector, peer, options);
    };
    if (!network || network->GetMsgQueue().Post(start) != UC_OK)
        attempt->Tell(UC_ERROR_CONNECT_FAILED, nullptr);
}

void CThreadProxyConnector::CancelConnect()
{
    if (const auto last = std::exchange(attempt, nullptr)) {
        last->asker = nullptr;
        if (last->network)
            last->network->GetMsgQueue().Post([last] { last->Stop(); });
    }
}

std::shared_ptr<CThreadWrapper> CThreadProxyConnector::GetLastThread() const
{
    return user ? user : CReferenceControlTimerDeleteT::GetLastThread();
}

void CThreadProxyConnector::OnReleased()
{
    // From another thread it has to wait for the destructor, on the user's.
    if (user && user->IsCurrent())
        CancelConnect();
}
