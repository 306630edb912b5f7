#include "classroom/net/TcpConnector.h"

#include "classroom/base/Error.h"
#include "classroom/net/TcpTransport.h"

#include <cerrno>
#include <cstring>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t mostAttempts = 8;
constexpr auto patience = 2min; // then whoever asks may be told of another server

} // namespace

void CTcpConnector::CancelConnect()
{
    nextTurn.Cancel();
    end.Cancel();
    attempts.clear();
    CSocketConnector::CancelConnect();
}

void CTcpConnector::Connect(const SocketAddress &address)
{
    if (!end.IsScheduled())
        end.Schedule(patience, 1, [this] { Answer(UC_ERROR_NETWORK, nullptr); });
    if (HasNext())
        nextTurn.Schedule(250ms, 1, [this] { TryNext(); });
    else
        nextTurn.Schedule(2s, 1, [this] { TryAll(); });
    Attempt &attempt = attempts.emplace_back(*this, address);
    const bool started = connect(attempt.GetHandle(), address.get(), address.length) == 0 || errno == EINPROGRESS;
    if (!started || thread->GetReactor()->RegisterHandler(attempt, WRITE_MASK) != UC_OK) {
        UC_LOG(Error,
               "CTcpConnector::Connect, peer=" << peer.ToString() << " error=" << errno
                                               << ", reason=" << std::strerror(errno) << " this=" << this);
        attempts.pop_back();
        return TryNext();
    }
    if (attempts.size() > mostAttempts)
        attempts.pop_front();
}

// The connect is over, well or not.
void CTcpConnector::OnOver(Attempt &attempt)
{
    const int error = attempt.socket.GetOption(SOL_SOCKET, SO_ERROR).value_or(EBADF);
    if (error != 0) {
        UC_LOG(Error,
               "CTcpConnector::OnOver, peer=" << peer.ToString() << " error=" << error
                                              << ", reason=" << std::strerror(error) << " this=" << this);
        Drop(attempt.address);
        return TryNext(UC_ERROR_NETWORK);
    }
    thread->GetReactor()->RemoveHandler(attempt);
    Answer(UC_OK, new CTcpTransport(std::move(attempt.socket), peer));
}

// It has refused, or the system has given it up. The copy outlives the attempt that it came from.
void CTcpConnector::Drop(SocketAddress address)
{
    attempts.remove_if([&](const Attempt &each) {
        return std::memcmp(&each.address.storage, &address.storage, sizeof address.storage) == 0;
    });
}
