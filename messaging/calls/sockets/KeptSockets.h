#pragma once

#include "messaging/calls/sockets/Endpoint.h"

#include <utility>
#include <vector>

class CallSocket;

/// The sockets that won a negotiation, on their way to the call's media: the other side and the relay know the path by
/// their addresses. Those that nobody takes are closed with it.
class KeptSockets
{
public:
    KeptSockets() = default;
    KeptSockets(KeptSockets &&other) noexcept : sockets(std::exchange(other.sockets, {})) {}
    ~KeptSockets();

    /// Keeps a duplicate, so that the socket outlives its owner. `peers` are the other side's addresses for it.
    void keep(int descriptor, quint16 port, const QList<Endpoint> &peers = {});

    /// Makes `socket` the one that is kept for the local port, once. False when there is none.
    [[nodiscard]] bool cpice_get_global_socket(quint16 port, CallSocket &socket);

private:
    struct Kept {
        int descriptor;
        quint16 port;
        QList<Endpoint> peers;
    };

    std::vector<Kept> sockets;
};
