#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"

#include <functional>
#include <memory>

/// Lets any thread of the engine open connections. The real connector works on a network thread; its one answer, or the
/// time-out, comes back here with a transport that this thread can use.
class CThreadProxyConnector final : public CReferenceControlTimerDeleteT<IConnector>
{
public:
    /// Called on the network thread, once for every connect.
    using Factory = std::function<CSmartPointer<IConnector>()>;

    explicit CThreadProxyConnector(Factory makeConnector) : makeConnector(std::move(makeConnector)) {}

    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) override;
    void CancelConnect() override;

private:
    class Attempt;

    ~CThreadProxyConnector() override { CancelConnect(); }
    std::shared_ptr<CThreadWrapper> GetLastThread() const override;
    void OnReleased() override;

    const Factory makeConnector;
    std::shared_ptr<CThreadWrapper> user; // the last to connect
    std::shared_ptr<Attempt> attempt;     // while an answer is awaited
};
