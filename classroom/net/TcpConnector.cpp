#include "classroom/net/TcpConnector.h"

#include "classroom/base/Error.h"
#include "classroom/net/TcpTransport.h"

#include <cerrno>
#include <cstring>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t mostRepeats = 3; // of each address

} // namespace

void CTcpConnector::CancelConnect()
{
    nextTurn.Cancel();
    nextRepeat.Cancel();
    attempts.clear();
    repeats.clear();
    CSocketConnector::CancelConnect();
}

void CTcpConnector::Connect(const SocketAddress &address)
{
    if (!Begin(attempts, address))
        return TryNext();
    nextTurn.Schedule(250ms, 1, [this] { TryNext(); });
    nextRepeat.Schedule(2s, 0, [this] { Repeat(); });
}

bool CTcpConnector::Begin(std::list<Attempt> &list, const SocketAddress &address)
{
    Attempt &attempt = list.emplace_back(*this, address);
    const bool started = connect(attempt.GetHandle(), address.get(), address.length) == 0 || errno == EINPROGRESS;
    if (started && thread->GetReactor()->RegisterHandler(attempt, WRITE_MASK) == UC_OK)
        return true;
    UC_LOG(Error,
           "CTcpConnector::Begin, peer=" << peer.ToString() << " error=" << errno << ", reason=" << std::strerror(errno)
                                         << " this=" << this);
    list.pop_back();
    return false;
}

void CTcpConnector::Repeat()
{
    for (const Attempt &each : attempts)
        Begin(repeats, each.address);
    while (repeats.size() > mostRepeats * attempts.size())
        repeats.pop_front();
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
    for (std::list<Attempt> *list : {&attempts, &repeats})
        list->remove_if([&](const Attempt &each) {
            return std::memcmp(&each.address.storage, &address.storage, sizeof address.storage) == 0;
        });
}
