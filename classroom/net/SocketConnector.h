#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"
#include "classroom/net/DnsManager.h"

/// Finds the peer's addresses and tries them in their order. Lives on a network thread.
class CSocketConnector : public CReferenceControlTimerDeleteT<IConnector>
{
public:
    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) final;
    void CancelConnect() override;

protected:
    /// `unreachable` is the answer when no address is found, or none with which a connect even starts.
    explicit CSocketConnector(int unreachable) : unreachable(unreachable) {}

    /// Begins with this address, and ends with Answer or, when that fails, TryNext.
    virtual void Connect(const SocketAddress &address) = 0;
    void Answer(int result, CSmartPointer<ITransport> transport);
    void TryNext() { TryNext(failure); }
    void TryNext(int result);
    [[nodiscard]] bool HasNext() const { return next < addresses.size(); }
    /// Begins with the first address again.
    void TryAll()
    {
        next = 0;
        TryNext();
    }
    /// Whether a connect that has begun may still end well.
    [[nodiscard]] virtual bool IsTrying() const { return false; }

    CNetAddress peer;
    std::optional<CNetAddress> local;

private:
    void OnReleased() override { CancelConnect(); }

    const int unreachable;
    int failure = UC_OK; // the answer when no address is left
    IAcceptorConnectorSink *sink = nullptr;
    CDnsManager::Request request;
    CDnsManager::Addresses addresses;
    std::size_t next = 0; // of them
};
