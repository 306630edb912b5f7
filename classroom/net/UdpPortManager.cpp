#include "classroom/net/UdpPortManager.h"

#include "classroom/net/UdpTransport.h"

#include <arpa/inet.h>

#include <cerrno>

namespace {

template <class Call>
bool with(Call *call, const CIPCSap &socket, const CNetAddress &address)
{
    sockaddr_in native = address.GetSocketAddress();
    return inet_pton(AF_INET, address.GetHost().c_str(), &native.sin_addr) == 1
        && call(socket.GetHandle(), reinterpret_cast<const sockaddr *>(&native), sizeof native) == 0;
}

// Connected to the peer, so that the system sorts the datagrams of a shared port and keeps strangers out.
CIPCSap openSocket(const CNetAddress &peer, const std::optional<CNetAddress> &local)
{
    CIPCSap socket = CIPCSap::Open(AF_INET, SOCK_DGRAM);
    const bool bound = !local || (socket.SetOption(SOL_SOCKET, SO_REUSEPORT, 1) && with(bind, socket, *local));
    if (!bound || !with(connect, socket, peer)) {
        UC_LOG(Error, "CUdpPortManager::Connect, failed! peer=" << peer.ToString() << " err=" << errno);
        return {};
    }
    // Strangers may have written between the two.
    for (char byte; local && recv(socket.GetHandle(), &byte, 1, 0) >= 0;) {
    }
    return socket;
}

} // namespace

int CUdpPortManager::Connect(const CNetAddress &peer, const std::optional<CNetAddress> &local,
                             CSmartPointer<ITransport> &transport)
{
    std::unique_lock lock(mutex);
    const auto keyOf = [&](const CNetAddress &address) { return Key(address.GetPort(), peer.ToString(0)); };
    if (local && connected.contains(keyOf(*local))) {
        UC_LOG(Warn, "CUdpPortManager::Connect, transport found! peer=" << peer.ToString());
        return UC_ERROR_ALREADY_EXISTS;
    }
    CIPCSap socket = openSocket(peer, local);
    const std::optional<CNetAddress> bound = socket.GetLocalAddr();
    if (!bound)
        return UC_ERROR_NETWORK;
    connected.insert(keyOf(*bound));
    lock.unlock();
    transport = new CUdpTransport(std::move(socket), peer, keyOf(*bound));
    return UC_OK;
}

void CUdpPortManager::RemoveTransport(const Key &key)
{
    const std::lock_guard guard(mutex);
    connected.erase(key);
}
