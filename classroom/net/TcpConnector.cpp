#include "classroom/net/TcpConnector.h"

#include "classroom/base/Error.h"
#include "classroom/net/TcpTransport.h"

#include <cerrno>
#include <cstring>

using namespace std::chrono_literals;

void CTcpConnector::CancelConnect()
{
    nextTurn.Cancel();
    attempts.clear();
    CSocketConnector::CancelConnect();
}

void CTcpConnector::Connect(const SocketAddress &address)
{
    Attempt &attempt = attempts.emplace_back(*this, address.storage.ss_family);
    const bool started = connect(attempt.GetHandle(), address.get(), address.length) == 0 || errno == EINPROGRESS;
    if (!started || thread->GetReactor()->RegisterHandler(attempt, WRITE_MASK) != UC_OK) {
        UC_LOG(Error,
               "CTcpConnector::Connect, peer=" << peer.ToString() << " error=" << errno
                                               << ", reason=" << std::strerror(errno) << " this=" << this);
        Drop(attempt);
        return TryNext();
    }
    nextTurn.Schedule(250ms, 1, [this] { TryNext(); });
}

// The connect is over, well or not.
void CTcpConnector::OnOver(Attempt &attempt)
{
    const int error = attempt.socket.GetOption(SOL_SOCKET, SO_ERROR).value_or(EBADF);
    if (error != 0) {
        UC_LOG(Error,
               "CTcpConnector::OnOver, peer=" << peer.ToString() << " error=" << error
                                              << ", reason=" << std::strerror(error) << " this=" << this);
        Drop(attempt);
        return TryNext(UC_ERROR_NETWORK);
    }
    thread->GetReactor()->RemoveHandler(attempt);
    Answer(UC_OK, new CTcpTransport(std::move(attempt.socket), peer));
}

void CTcpConnector::Drop(const Attempt &attempt)
{
    attempts.remove_if([&](const Attempt &each) { return &each == &attempt; });
}
