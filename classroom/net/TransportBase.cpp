#include "classroom/net/TransportBase.h"

#include "classroom/base/Error.h"
#include "classroom/base/Singleton.h"
#include "classroom/net/Connector.h"
#include "classroom/net/NetworkThreadManager.h"

#include <netinet/tcp.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <ranges>

using namespace std::chrono_literals;

namespace {

// The system asks a quiet peer every five seconds, and some questions get lost.
constexpr std::uint32_t longestUnanswered = 15'000; // milliseconds

struct SocketOption {
    int option, level, name;
};

constexpr SocketOption socketOptions[] = {
    {TP_OPT_TRANSPORT_KEEPALIVE, SOL_SOCKET, SO_KEEPALIVE},   {TP_OPT_TRANSPORT_RCVBUF, SOL_SOCKET, SO_RCVBUF},
    {TP_OPT_TRANSPORT_SNDBUF, SOL_SOCKET, SO_SNDBUF},         {TP_OPT_TRANSPORT_TOS, IPPROTO_IP, IP_TOS},
    {TP_OPT_TRANSPORT_TCP_NODELAY, IPPROTO_TCP, TCP_NODELAY}, {TP_OPT_TRANSPORT_RCVLOWAT, SOL_SOCKET, SO_RCVLOWAT},
};

// All transports of a thread read into the same place, one after the other. It holds the longest datagram; of a stream,
// more at once would cost more than it saves: the copies that are made of it would be fresh memory each time.
std::span<char> receiveBuffer()
{
    static thread_local std::vector<char> buffer(0x10000);
    return buffer;
}

const SocketOption *find(int option)
{
    const auto found = std::ranges::find(socketOptions, option, &SocketOption::option);
    return found != std::end(socketOptions) ? found : nullptr;
}

template <class T>
int answer(TransportValue &value, const std::optional<T> &found)
{
    if (!found)
        return UC_ERROR_NETWORK;
    value = *found;
    return UC_OK;
}

bool wouldBlock(int error) { return error == EAGAIN || error == EWOULDBLOCK || error == ENOBUFS; }

} // namespace

CTransportBase::CTransportBase(CIPCSap socket, CNetAddress peer)
    : socket(std::move(socket)), thread(CThreadManager::GetCurrentThread()), peer(std::move(peer))
{
}

int CTransportBase::Open(ITransportSink &sink)
{
    if (!this->sink) {
        const int result = Watch();
        if (result != UC_OK)
            return result;
    }
    this->sink = &sink;
    return UC_OK;
}

int CTransportBase::SetOption(int option, const TransportValue &value)
{
    if (const auto *request = std::get_if<BindThread *>(&value); request && option == TP_OPT_BIND_THREAD)
        return Bind(**request);
    if (const auto *address = std::get_if<CNetAddress>(&value); address && option == TP_OPT_TRANSPORT_PEER_ADDR) {
        peer = *address;
        return UC_OK;
    }
    const auto *number = std::get_if<std::int64_t>(&value);
    if (number && option == TP_OPT_TRANSPORT_FD && *number == -1) {
        Unwatch();
        socket.Release();
        Close();
        return UC_OK;
    }
    if (option == TP_OPT_TRANSPORT_FORCE_SEND) {
        cannotSend = false;
        return UC_OK;
    }
    if (number && option == TP_OPT_TRANSPORT_PAUSE) {
        paused = *number != 0;
        return socket && sink ? Watch() : UC_OK;
    }
    if (option == TP_OPT_TRANSPORT_SEND_LIMIT)
        return UC_ERROR_NOT_IMPLEMENTED;
    if (const SocketOption *known = find(option); known && number) {
        if (socket.SetOption(known->level, known->name, int(*number)))
            return UC_OK;
        UC_LOG(Error, "CTransportBase::SetOption, failed! command=" << option << " err=" << errno << " this=" << this);
        return UC_ERROR_NETWORK;
    }
    UC_LOG(Warn, "CTransportBase::SetOption, unknown command=" << option << " this=" << this);
    return UC_ERROR_INVALID_ARGUMENT;
}

int CTransportBase::GetOption(int option, TransportValue &value)
{
    switch (option) {
    case TP_OPT_TRANSPORT_FD: value = socket.GetHandle(); return UC_OK;
    case TP_OPT_TRANSPORT_TYPE: value = GetType(); return UC_OK;
    case TP_OPT_TRANSPORT_PEER_ADDR: value = peer; return UC_OK;
    case TP_OPT_TRANSPORT_LOCAL_ADDR: return answer(value, socket.GetLocalAddr());
    case TP_OPT_TRANSPORT_ALIVE: value = IsAlive(); return socket ? UC_OK : UC_ERROR_WRONG_STATE;
    case TP_OPT_TRANSPORT_FIO_NREAD: return answer(value, socket.GetReadable());
    case TP_OPT_BIND_THREAD: value = thread; return UC_OK;
    case TP_OPT_SERVER_INFO: value = 0; return UC_OK;
    }
    if (const SocketOption *known = find(option))
        return answer(value, socket.GetOption(known->level, known->name));
    UC_LOG(Warn, "CTransportBase::GetOption, unknown command=" << option << " this=" << this);
    return UC_ERROR_INVALID_ARGUMENT;
}

int CTransportBase::Disconnect(int reason)
{
    if (constexpr linger forgetAll{1, 0}; reason == UC_ERROR_NETWORK)
        setsockopt(socket.GetHandle(), SOL_SOCKET, SO_LINGER, &forgetAll, sizeof forgetAll);
    Close();
    sink = nullptr;
    return UC_OK;
}

int CTransportBase::Send(const CDataPackage &package, std::size_t &sent)
{
    std::array<iovec, 64> parts;
    msghdr message = {};
    message.msg_iov = parts.data();
    message.msg_iovlen = package.Gather(parts);
    ssize_t result = sendmsg(socket.GetHandle(), &message, MSG_NOSIGNAL);
    if (result < 0 && IsPassing(errno)) // it was about an earlier datagram
        result = sendmsg(socket.GetHandle(), &message, MSG_NOSIGNAL);
    if (result < 0 && IsPassing(errno)) // lost, as any datagram may be
        result = ssize_t(package.GetPackageLength());
    if (result >= 0) {
        sent = std::size_t(result);
        return UC_OK;
    }
    const int error = errno;
    cannotSend = true;
    if (wouldBlock(error)) {
        wantsRoom = true;
        return Watch() == UC_OK ? UC_ERROR_INSUFFICIENT : UC_ERROR_NETWORK;
    }
    UC_LOG(Warn,
           "CTransportBase::Send, failed! peer=" << peer.ToString() << " err=" << error
                                                 << ",reason=" << std::strerror(error) << " this=" << this);
    failure.Schedule(0s, 1, [this] { OnClose(); });
    return UC_ERROR_NETWORK;
}

ssize_t CTransportBase::Receive()
{
    const std::span<char> buffer = receiveBuffer();
    const ssize_t length = recv(socket.GetHandle(), buffer.data(), buffer.size(), 0);
    if (length > 0 && sink) {
        CDataPackage package = CDataPackage::Wrap({buffer.data(), std::size_t(length)});
        sink->OnReceive(package, *this);
    }
    return length;
}

bool CTransportBase::OnOutput()
{
    cannotSend = wantsRoom = false;
    Watch();
    if (sink)
        sink->OnSend(*this);
    return true;
}

void CTransportBase::OnClose()
{
    Close();
    if (ITransportSink *last = std::exchange(sink, nullptr))
        last->OnDisconnect(UC_ERROR_NETWORK, *this);
}

int CTransportBase::Watch()
{
    UC_CHECK(thread && thread->GetReactor(), UC_ERROR_NO_TARGET);
    const unsigned mask = (paused ? 0u : READ_MASK) | (wantsRoom ? WRITE_MASK : 0u);
    if (mask == 0) {
        Unwatch();
        return UC_OK;
    }
    return thread->GetReactor()->RegisterHandler(*this, mask);
}

void CTransportBase::Close()
{
    Unwatch();
    socket.Close();
    failure.Cancel();
    ReleaseLoad();
}

void CTransportBase::Unwatch()
{
    if (socket && thread && thread->GetReactor())
        thread->GetReactor()->RemoveHandler(*this);
}

// Once a path has gone, the connection stays open for a while, but the other end no longer answers.
bool CTransportBase::IsAlive() const
{
    char byte = 0;
    const ssize_t length = recv(socket.GetHandle(), &byte, 1, MSG_PEEK);
    const bool isOpen = length > 0 || (length < 0 && wouldBlock(errno));
    tcp_info facts = {}; // of datagrams there are none
    socklen_t size = sizeof facts;
    getsockopt(socket.GetHandle(), IPPROTO_TCP, TCP_INFO, &facts, &size);
    return isOpen && facts.tcpi_last_ack_recv < longestUnanswered;
}

int CTransportBase::Bind(BindThread &request)
{
    UC_CHECK(request.thread, UC_ERROR_INVALID_ARGUMENT);
    if (!socket || failure.IsScheduled()) {
        UC_LOG(Warn, "CTransportBase::Bind, invalid fd! this=" << this);
        return UC_ERROR_WRONG_STATE;
    }
    if (load && request.thread == thread)
        return UC_OK;
    const int counted =
        CSingletonT<CNetworkThreadManager>::Instance().IncreaseThreadLoad(*request.thread, request.multicastId);
    if (counted != UC_OK)
        return counted;
    ReleaseLoad();
    load = request.multicastId;
    if (request.thread == thread)
        return UC_OK;
    Unwatch();
    thread = request.thread;
    return thread->GetMsgQueue().Post([self = CSmartPointer(this), messages = std::move(request.messages)] {
        if (self->socket && self->sink)
            self->Watch();
        for (const auto &message : messages | std::views::reverse)
            message->OnMsgHandled();
    });
}

void CTransportBase::ReleaseLoad()
{
    if (load) {
        CSingletonT<CNetworkThreadManager>::Instance().DecreaseThreadLoad(*thread, *load);
        load.reset();
    }
}
