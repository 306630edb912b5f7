#include "classroom/net/TcpConnector.h"

#include "classroom/base/Error.h"
#include "classroom/net/TcpTransport.h"

#include <cerrno>
#include <cstring>

void CTcpConnector::CancelConnect()
{
    CloseSocket();
    CSocketConnector::CancelConnect();
}

void CTcpConnector::Connect(const SocketAddress &address)
{
    socket = CIPCSap::Open(address.storage.ss_family, SOCK_STREAM);
    const bool started = connect(socket.GetHandle(), address.get(), address.length) == 0 || errno == EINPROGRESS;
    if (!started || thread->GetReactor()->RegisterHandler(*this, WRITE_MASK) != UC_OK) {
        UC_LOG(Error,
               "CTcpConnector::Connect, peer=" << peer.ToString() << " error=" << errno
                                               << ", reason=" << std::strerror(errno) << " this=" << this);
        CloseSocket();
        TryNext();
    }
}

// The connect is over, well or not.
bool CTcpConnector::OnOutput()
{
    const int error = socket.GetOption(SOL_SOCKET, SO_ERROR).value_or(EBADF);
    if (error != 0) {
        UC_LOG(Error,
               "CTcpConnector::OnOutput, peer=" << peer.ToString() << " error=" << error
                                                << ", reason=" << std::strerror(error) << " this=" << this);
        CloseSocket();
        TryNext(UC_ERROR_NETWORK);
        return true;
    }
    thread->GetReactor()->RemoveHandler(*this);
    Answer(UC_OK, new CTcpTransport(std::move(socket), peer));
    return true;
}

void CTcpConnector::CloseSocket()
{
    if (socket) {
        thread->GetReactor()->RemoveHandler(*this);
        socket.Close();
    }
}
