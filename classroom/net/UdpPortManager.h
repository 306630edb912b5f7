#pragma once

#include "classroom/net/Transport.h"

#include <mutex>
#include <set>
#include <utility>

/// Opens UDP transports. Those that name the same local address share its port, each with a peer of its own. Use
/// CSingletonT<CUdpPortManager>::Instance(), on a network thread.
class CUdpPortManager
{
public:
    using Key = std::pair<std::uint16_t, std::string>; // the local port and the peer

    /// Takes dotted addresses. UC_ERROR_ALREADY_EXISTS when the port has a transport to this peer.
    int Connect(const CNetAddress &peer, const std::optional<CNetAddress> &local, CSmartPointer<ITransport> &transport);
    void RemoveTransport(const Key &key);

private:
    std::mutex mutex;
    std::set<Key> connected;
};
