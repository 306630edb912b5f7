#pragma once

#include "messaging/calls/description/CPSDP.h"
#include "messaging/calls/description/CallPath.h"

#include <QJsonObject>
#include <QStringList>

#include <functional>
#include <future>
#include <memory>
#include <optional>

class KeptSockets;

/// The signalling's one door to path finding, for one call at a time. Nothing here waits: the work is done on a thread
/// of its own, and each answer comes later, on the thread that made the manager, and never after destroyICE().
class DXICEManager
{
public:
    using Described = std::function<void(std::optional<CPSDP> local)>;
    using Negotiated = std::function<void(std::optional<CallPath> path)>;

    DXICEManager();
    ~DXICEManager();

    /// `relayPairs` has the relay dictionaries "caller" and "callee", or is empty; a server is "host:port".
    /// Without any server only the relay is tried.
    void callerFetchLocalSDPWithType(CPCallType type, const QJsonObject &relayPairs, const QStringList &turnServers,
                                     Described done);
    /// The callee's checks begin with this.
    void calleeFetchLocalSDPWithCallerSDP(const CPSDP &caller, CPCallType type, Described done);

    /// Once for each description. They give up after 30 and after 35 seconds.
    void callerNegotiateWithRmoteSDP(const CPSDP &callee, Negotiated done);
    void calleeNegotiate(Negotiated done);

    /// Ends the negotiation and closes its sockets.
    void destroyICE();
    /// The same, but the sockets of the path that it found stay open, for the call's media.
    [[nodiscard]] std::future<KeptSockets> takeSockets();

    /// Nothing when the result has neither direct pairs nor relayed ones.
    static std::optional<CallPath> negotiateResultWithJsonString(const QJsonObject &result);

private:
    struct Parts;
    std::unique_ptr<Parts> parts;
};
