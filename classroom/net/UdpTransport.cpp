#include "classroom/net/UdpTransport.h"

#include "classroom/base/Error.h"
#include "classroom/base/Singleton.h"
#include "classroom/net/Connector.h"

#include <cerrno>

CUdpTransport::CUdpTransport(CIPCSap socket, CNetAddress peer, CUdpPortManager::Key key)
    : CTransportBase(std::move(socket), std::move(peer)), key(std::move(key))
{
    SetOption(TP_OPT_TRANSPORT_SNDBUF, 0x40000);
    SetOption(TP_OPT_TRANSPORT_RCVBUF, 0x40000);
}

int CUdpTransport::SendData(CDataPackage &package)
{
    if (!socket)
        return UC_ERROR_QUEUE_STOPPED;
    if (cannotSend)
        return UC_ERROR_INSUFFICIENT;
    // In one piece, because a datagram cannot be continued where a list of blocks ends.
    const std::string datagram = package.FlattenPackage();
    std::size_t sent = 0;
    const int result = Send(CDataPackage::Wrap(datagram), sent);
    if (result == UC_OK)
        package.AdvancePackageReadPtr(sent);
    return result;
}

int CUdpTransport::SetOption(int option, const TransportValue &value)
{
    return socket ? CTransportBase::SetOption(option, value) : UC_ERROR_NO_PORT;
}

int CUdpTransport::GetOption(int option, TransportValue &value)
{
    return socket ? CTransportBase::GetOption(option, value) : UC_ERROR_NO_PORT;
}

int CUdpTransport::GetType() const { return CONNECTION_UDP; }

// Anybody on the way may send such a notice, and a server that restarts is back in a moment. The timers of the protocol
// above decide when the peer is gone.
bool CUdpTransport::IsPassing(int error) const
{
    return error == ECONNREFUSED || error == EHOSTUNREACH || error == ENETUNREACH || error == EHOSTDOWN;
}

bool CUdpTransport::OnInput()
{
    // Many small datagrams a turn, but the other sockets must have theirs.
    for (int i = 0; i < 64 && socket && !paused; ++i)
        if (Receive() < 0 && !IsPassing(errno))
            return errno == EAGAIN;
    return true;
}

void CUdpTransport::Close()
{
    CTransportBase::Close();
    if (const auto last = std::exchange(key, std::nullopt))
        CSingletonT<CUdpPortManager>::Instance().RemoveTransport(*last);
}
