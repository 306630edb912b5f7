#include "classroom/net/TcpTransport.h"

#include "classroom/base/Error.h"
#include "classroom/net/Connector.h"

#include <netinet/tcp.h>

#include <cerrno>

namespace {

// A path that has gone tells nobody, and the system would try it for a quarter of an hour.
constexpr int longestUnconfirmed = 20'000; // milliseconds
constexpr int askAfter = 5;                // seconds of silence

} // namespace

CTcpTransport::CTcpTransport(CIPCSap socket, CNetAddress peer) : CTransportBase(std::move(socket), std::move(peer))
{
    // Little waits in the kernel, so that what is sent now is not stale when it leaves.
    SetOption(TP_OPT_TRANSPORT_SNDBUF, 0xffff);
    SetOption(TP_OPT_TRANSPORT_RCVBUF, 0xffff);
    SetOption(TP_OPT_TRANSPORT_TCP_NODELAY, 1);
    SetOption(TP_OPT_TRANSPORT_KEEPALIVE, 1);
    for (const int option : {TCP_KEEPIDLE, TCP_KEEPINTVL})
        this->socket.SetOption(IPPROTO_TCP, option, askAfter);
    this->socket.SetOption(IPPROTO_TCP, TCP_USER_TIMEOUT, longestUnconfirmed);
}

CSmartPointer<ITransport> CTcpTransport::TakeOver(ITransport &tunnel, const CNetAddress &peer)
{
    const auto handle = ::GetOption<std::int64_t>(tunnel, TP_OPT_TRANSPORT_FD);
    if (!handle || ::GetOption<std::int64_t>(tunnel, TP_OPT_TRANSPORT_ALIVE) != 1)
        return nullptr;
    tunnel.SetOption(TP_OPT_TRANSPORT_FD, -1);
    return new CTcpTransport(CIPCSap(int(*handle)), peer);
}

int CTcpTransport::SendData(CDataPackage &package)
{
    if (!socket)
        return UC_ERROR_WRONG_STATE;
    while (!package.empty()) {
        if (cannotSend)
            return UC_ERROR_INSUFFICIENT;
        std::size_t sent = 0;
        const int result = Send(package, sent);
        if (result != UC_OK)
            return result;
        package.AdvancePackageReadPtr(sent);
    }
    return UC_OK;
}

int CTcpTransport::GetType() const { return CONNECTION_TCP; }

bool CTcpTransport::OnInput()
{
    const ssize_t length = Receive();
    return length > 0 || (length < 0 && errno == EAGAIN);
}
