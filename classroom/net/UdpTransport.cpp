#include "classroom/net/UdpTransport.h"

#include "classroom/base/Error.h"
#include "classroom/net/Connector.h"

#include <array>
#include <cerrno>

namespace {

template <class Call>
bool with(Call *call, const CIPCSap &socket, const CNetAddress &address)
{
    const sockaddr_in native = address.GetSocketAddress();
    return call(socket.GetHandle(), reinterpret_cast<const sockaddr *>(&native), sizeof native) == 0;
}

} // namespace

CSmartPointer<CUdpTransport> CUdpTransport::Connect(const CNetAddress &peer, const std::optional<CNetAddress> &local)
{
    CIPCSap socket = CIPCSap::Open(AF_INET, SOCK_DGRAM);
    const bool bound = !local || (socket.SetOption(SOL_SOCKET, SO_REUSEPORT, 1) && with(bind, socket, *local));
    if (!socket || !bound || !with(connect, socket, peer)) {
        UC_LOG(Error, "CUdpTransport::Connect, failed! peer=" << peer.ToString() << " err=" << errno);
        return nullptr;
    }
    // Strangers may have written between the two.
    for (char byte; local && recv(socket.GetHandle(), &byte, 1, 0) >= 0;) {
    }
    CSmartPointer transport(new CUdpTransport(std::move(socket), peer));
    transport->SetOption(TP_OPT_TRANSPORT_SNDBUF, 0x40000);
    transport->SetOption(TP_OPT_TRANSPORT_RCVBUF, 0x40000);
    return transport;
}

int CUdpTransport::SendData(CDataPackage &package)
{
    if (!socket) {
        return UC_ERROR_WRONG_STATE;
    }
    if (cannotSend) {
        return UC_ERROR_INSUFFICIENT;
    }
    // In one piece, because a datagram cannot be continued where a list of blocks ends.
    const std::string datagram = package.FlattenPackage();
    std::size_t sent = 0;
    const int result = Send(CDataPackage::Wrap(datagram), sent);
    if (result == UC_OK) {
        package.AdvancePackageReadPtr(sent);
    }
    return result;
}

int CUdpTransport::GetType() const
{
    return CONNECTION_UDP;
}

bool CUdpTransport::OnInput()
{
    // Many small datagrams a turn, but the other sockets must have theirs.
    for (int i = 0; i < 64 && socket; ++i) {
        if (Receive() < 0) {
            return errno == EAGAIN;
        }
    }
    return true;
}
