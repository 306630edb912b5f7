#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/Connector.h"

#include <functional>
#include <vector>

/// Tries several ways to a server, one after the other in the order in which they were added, and answers with the
/// first connection or the last failure. They share the time-out evenly, and none gets more than ten seconds.
class CDetectionConnector final : public CReferenceControlTimerDeleteT<IConnector>, private IAcceptorConnectorSink
{
public:
    using Factory = std::function<CSmartPointer<IConnector>(int type)>;

    explicit CDetectionConnector(Factory makeConnector) : makeConnector(std::move(makeConnector)) {}

    void AddConnection(int type, const CNetAddress &peer) { ways.push_back({type, peer}); }

    void StartDetectionConnect(IAcceptorConnectorSink &sink, const ConnectOptions &options);
    /// Looks for this peer on all ways, whatever address they were added with.
    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) override;
    void CancelConnect() override;

private:
    struct Way {
        int type;
        CNetAddress peer;
    };

    void OnReleased() override { CancelConnect(); }
    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override;
    void TryNext(int lastResult);
    void Answer(int result, CSmartPointer<ITransport> transport);

    const Factory makeConnector;
    std::vector<Way> ways;
    std::size_t next = 0;
    IAcceptorConnectorSink *sink = nullptr;
    ConnectOptions options; // of one way
    CSmartPointer<IConnector> connector;
    CTimerWrapper failure;
};
