#pragma once

#include "classroom/base/EngineClock.h"
#include "classroom/net/Transport.h"

#include <optional>
#include <string>

class IConnector;

/// The low 16 bits tell how to reach the peer, the others what to speak with it.
enum ConnectionType : int {
    CONNECTION_TCP = 1,
    CONNECTION_UDP = 2,
    CONNECTION_PROXY = 0x20,        // TCP through an HTTP or SOCKS proxy
    CONNECTION_PROXY_OR_TCP = 0x21, // one after the other
    CONNECTION_TP_TCP = 0x10001,
    CONNECTION_TP_UDP = 0x40002,
};

/// The ports that proxies let through, so that only for these it is worth trying one.
constexpr bool IsWebPort(std::uint16_t port) { return port == 80 || port == 443 || port == 8080; }

class IAcceptorConnectorSink
{
public:
    /// The one answer to a connect: UC_OK and the transport, or an error and none.
    virtual void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &connector) = 0;

protected:
    ~IAcceptorConnectorSink() = default;
};

struct ConnectOptions {
    EngineClock::duration timeout = {};    // none when zero
    std::string channel = {};              // the identifier that the TP protocol sends with its request
    std::optional<CNetAddress> local = {}; // the port that UDP transports are to share
};

/// Opens connections, one at a time. The answer comes later, on the thread that asked or, when that is none of the
/// engine's, on the main thread; after CancelConnect it does not come. Cancel before the sink goes. Only an engine that
/// does not run has no later: it refuses from inside AsyncConnect.
class IConnector : public IReferenceControl
{
public:
    virtual void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) = 0;
    virtual void CancelConnect() = 0;
};
