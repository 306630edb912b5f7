/*
 * Holds duplicated descriptors under their local port until a CallSocket adopts one, and closes
 * the rest at the end.
 */
#include "messaging/calls/sockets/KeptSockets.h"

#include "messaging/calls/sockets/CallSocket.h"

#include <fcntl.h>
#include <unistd.h>

KeptSockets::~KeptSockets()
{
    for (const Kept &kept : sockets)
        close(kept.descriptor);
}

void KeptSockets::keep(int descriptor, quint16 port, const QList<Endpoint> &peers)
{
    if (const int duplicate = fcntl(descriptor, F_DUPFD_CLOEXEC, 0); duplicate >= 0)
        sockets.push_back({duplicate, port, peers});
}

bool KeptSockets::cpice_get_global_socket(quint16 port, CallSocket &socket)
{
    const auto kept = std::ranges::find(sockets, port, &Kept::port);
    if (kept == sockets.end() || !socket.adopt(kept->descriptor, kept->peers))
        return false;
    // The descriptor belongs to the adopting socket now; if it stayed listed, the destructor would
    // close it as well.
    sockets.erase(kept);
    return true;
}
