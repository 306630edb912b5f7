#include "classroom/net/DetectionConnector.h"

#include "classroom/base/Error.h"

using namespace std::chrono_literals;

namespace {

constexpr EngineClock::duration watchdog = 10s;

} // namespace

void CDetectionConnector::StartDetectionConnect(IAcceptorConnectorSink &sink, const ConnectOptions &options)
{
    CancelConnect();
    this->sink = &sink;
    this->options = options;
    this->options.timeout = watchdog;
    if (options.timeout > 0s && !ways.empty())
        this->options.timeout = std::min(this->options.timeout, options.timeout / int(ways.size()));
    next = 0;
    TryNext(UC_ERROR_NO_TARGET);
}

void CDetectionConnector::AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer,
                                       const ConnectOptions &options)
{
    for (Way &way : ways)
        way.peer = peer;
    StartDetectionConnect(sink, options);
}

void CDetectionConnector::CancelConnect()
{
    sink = nullptr;
    failure.Cancel();
    if (connector) {
        connector->CancelConnect();
        connector.reset();
    }
}

void CDetectionConnector::OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &)
{
    if (result == UC_OK) {
        Answer(result, std::move(transport));
    } else if (result == UC_ERROR_CONNECT_TIMEOUT && options.timeout == watchdog) {
        // It is a time-out only when the time was the caller's.
        UC_LOG(Warn,
               "CDetectionConnector::OnConnectIndication, connect timeout,address=" << ways[next - 1].peer.ToString()
                                                                                    << " this=" << this);
        TryNext(UC_ERROR_FAILURE);
    } else {
        TryNext(result);
    }
}

void CDetectionConnector::TryNext(int lastResult)
{
    while (next < ways.size()) {
        const Way &way = ways[next++];
        connector = makeConnector(way.type);
        if (connector) {
            connector->AsyncConnect(*this, way.peer, options);
            return;
        }
        lastResult = UC_ERROR_INVALID_ARGUMENT;
    }
    // Later, because this may still be the call that began it all.
    failure.Schedule(0s, 1, [this, lastResult] { Answer(lastResult, nullptr); });
}

void CDetectionConnector::Answer(int result, CSmartPointer<ITransport> transport)
{
    IAcceptorConnectorSink *const asker = sink;
    CancelConnect();
    if (asker)
        asker->OnConnectIndication(result, std::move(transport), *this);
}
