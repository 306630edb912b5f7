#include "service/classroom/Link.h"

#include "classroom/base/ThreadManager.h"
#include "classroom/net/Connector.h"

#include <algorithm>
#include <linux/tcp.h>
#include <netinet/in.h>

using namespace std::chrono_literals;

namespace service::classroom {

namespace {

constexpr std::size_t mostWaitingBytes = 64 << 20;
constexpr int voiceLifetime = 750; // milliseconds
constexpr auto pictureLifetime = 2s;

int socketOf(ITransport &transport)
{
    return int(GetOption<std::int64_t>(transport, TP_OPT_TRANSPORT_FD).value_or(-1));
}

}

Link::Link(CSmartPointer<ITransport> accepted, Links &owner) : transport(std::move(accepted)), owner(owner)
{
    transport->Open(*this);
    constexpr int mostUnsent = 8 << 10; // by the system, where nothing overtakes it
    setsockopt(socketOf(*transport), IPPROTO_TCP, TCP_NOTSENT_LOWAT, &mostUnsent, sizeof mostUnsent);
}

void Link::queue(Message message, Queue &place)
{
    const auto isTooMuch = [this] { return waiting.bytes + pieces.bytes + pictures.bytes > mostWaitingBytes; };
    if (isTooMuch())
        return;
    place.bytes += message.length;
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
        queue({std::move(message)}, place);
    else
        UC_LOG(Error, "Link::send, does not fit the wire: " << Describe(unit));
}

void Link::sendVoice(const CDataPackage &message)
{
    CDataPackage copy = message;
    if (!isUdp() || transport->SendDataByUDP(copy, SEND_CHANNEL, voiceLifetime, 1) == UC_ERROR_INVALID_ARGUMENT)
        send(message); // too long for one datagram
}

void Link::dropLatePictures()
{
    for (; !pictures.empty(); pictures.pop()) {
        const Message &first = pictures.messages.front();
        const auto replaces = [&](const Message &later) { return !later.isChange && later.source == first.source; };
        if (!first.isChange)
            brokenOff.erase(first.source);
        else if (EngineClock::now() - first.since > pictureLifetime && std::ranges::any_of(pictures.messages, replaces))
            brokenOff.insert(first.source);
        if (!brokenOff.contains(first.source))
            return;
    }
}

// A page is waited for, so pieces get three quarters of what there is for them and the pictures.
Link::Queue *Link::next()
{
    dropLatePictures();
    if (!waiting.empty())
        return &waiting;
    if (!pictures.empty() && (pieces.empty() || picturesAhead <= 0))
        return &pictures;
    return pieces.empty() ? nullptr : &pieces;
}

void Link::OnSend(ITransport &)
{
    while (Queue *const place = next()) {
        fitToLine();
        Message &first = place->messages.front();
        // Any other failure ends the connection, or is one of a message that it cannot carry.
        if (transport->SendDataByUDP(first.data, SEND_RELIABLE, -1, 0) == UC_ERROR_INSUFFICIENT)
            return;
        if (place == &pictures)
            picturesAhead += 3 * std::int64_t(first.length);
        else if (place == &pieces)
            picturesAhead -= std::int64_t(first.length);
        place->pop();
        if (pieces.empty() || picturesAhead < 0)
            picturesAhead = 0;
    }
}

// What is in the system's hands nothing overtakes. So while pieces or pictures wait, it gets more only as long as that
// does not wait there. Other messages can take all its room, and make some for themselves beside those.
void Link::fitToLine()
{
    constexpr std::uint32_t longestWait = 100'000; // microseconds
    constexpr std::int64_t least = 8 << 10, most = 0xffff;
    const bool isEasy = pieces.empty() && pictures.empty();
    if (isEasy && !isNarrow)
        return;
    isNarrow = !isEasy;
    tcp_info line{};
    socklen_t length = sizeof line;
    if (getsockopt(socketOf(*transport), IPPROTO_TCP, TCP_INFO, &line, &length) != 0)
        return;
    const bool waits = waiting.empty() && line.tcpi_rtt > line.tcpi_min_rtt + longestWait;
    const auto arrived = std::int64_t(line.tcpi_bytes_acked - std::exchange(confirmed, line.tcpi_bytes_acked));
    if (isNarrow)
        held = std::clamp(held + (waits ? -std::min(arrived, held / 4) : std::min(arrived, least)), least, most);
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
