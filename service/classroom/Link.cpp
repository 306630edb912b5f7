#include "service/classroom/Link.h"

#include "classroom/base/ThreadManager.h"
#include "classroom/net/Connector.h"

#include <linux/tcp.h>
#include <netinet/in.h>

namespace service::classroom {

namespace {

constexpr std::size_t mostWaitingBytes = 64 << 20;
constexpr int voiceLifetime = 750; // milliseconds

}

Link::Link(CSmartPointer<ITransport> accepted, Links &owner) : transport(std::move(accepted)), owner(owner)
{
    transport->Open(*this);
}

void Link::queue(CDataPackage message, Queue &place)
{
    const auto isTooMuch = [this] { return waiting.bytes + pieces.bytes > mostWaitingBytes; };
    if (isTooMuch())
        return;
    place.bytes += message.GetPackageLength();
    place.messages.push_back(std::move(message));
    if (place.messages.size() == 1)
        OnSend(*transport);
    // Not now: the sender may be going through the list from which this takes the client.
    if (isTooMuch())
        CThreadManager::GetCurrentThread()->GetMsgQueue().Post([weak = weak_from_this()] {
            if (const auto link = weak.lock())
                link->close();
        });
}

void Link::queue(UnitView unit, Queue &place)
{
    if (CDataPackage message; Encode(unit, message) == UC_OK)
        queue(std::move(message), place);
    else
        UC_LOG(Error, "Link::send, does not fit the wire: " << Describe(unit));
}

void Link::sendVoice(const CDataPackage &message)
{
    CDataPackage copy = message;
    if (!isUdp() || transport->SendDataByUDP(copy, SEND_CHANNEL, voiceLifetime, 1) == UC_ERROR_INVALID_ARGUMENT)
        send(message); // too long for one datagram
}

void Link::OnSend(ITransport &)
{
    while (!waiting.messages.empty() || !pieces.messages.empty()) {
        Queue &place = waiting.messages.empty() ? pieces : waiting;
        CDataPackage &first = place.messages.front();
        fitToLine();
        place.bytes -= first.GetPackageLength();
        // Any other failure ends the connection, or is one of a message that it cannot carry.
        if (transport->SendDataByUDP(first, SEND_RELIABLE, -1, 0) == UC_ERROR_INSUFFICIENT) {
            place.bytes += first.GetPackageLength();
            return;
        }
        place.messages.pop_front();
    }
}

// What is in the system's hands nothing overtakes. So while pieces of files wait, it gets more only as long as that
// does not wait there. Other messages can take all its room, and make some for themselves beside the pieces.
void Link::fitToLine()
{
    constexpr std::uint32_t longestWait = 100'000; // microseconds
    constexpr std::int64_t least = 8 << 10, most = 0xffff;
    if (pieces.messages.empty() && !isNarrow)
        return;
    isNarrow = !pieces.messages.empty();
    const int socket = int(GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_FD).value_or(-1));
    tcp_info line{};
    socklen_t length = sizeof line;
    if (getsockopt(socket, IPPROTO_TCP, TCP_INFO, &line, &length) != 0)
        return;
    const bool waits = waiting.messages.empty() && line.tcpi_rtt > line.tcpi_min_rtt + longestWait;
    const auto arrived = std::int64_t(line.tcpi_bytes_acked - std::exchange(confirmed, line.tcpi_bytes_acked));
    if (isNarrow)
        held = std::clamp(waits ? held * 3 / 4 : held + std::min(arrived, least), least, most);
    transport->SetOption(TP_OPT_TRANSPORT_SNDBUF, isNarrow ? held : most);
}

void Link::OnReceive(CDataPackage &package, ITransport &)
{
    const auto self = shared_from_this();
    received(package);
}

void Link::close()
{
    const auto self = shared_from_this();
    transport->Disconnect(UC_OK);
    if (owner.open.erase(self) && closed)
        closed();
}

bool Link::isUdp() const { return GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_TYPE) == CONNECTION_TP_UDP; }

std::string Link::peerHost() const
{
    return GetOption<CNetAddress>(*transport, TP_OPT_TRANSPORT_PEER_ADDR).value_or(CNetAddress()).GetHost();
}

Link &Links::add(CSmartPointer<ITransport> transport)
{
    return **open.insert(std::make_shared<Link>(std::move(transport), *this)).first;
}

void Links::closeAll()
{
    while (!open.empty())
        (*open.begin())->close();
}

}
